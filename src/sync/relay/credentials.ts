/** What a signed-in device holds. */
export interface Credentials {
    /** The relay's access token. */
    token: string;
    /** The account secret in base64url, from which every key is derived. */
    secret: string;
}
