/** What the build wrote into the app about itself. Either may be missing. */
export interface AppManifest {
    /** As the native side hands it over, which may be JSON text. */
    native(): unknown;
    /** The configuration of the code that runs. */
    configuration(): unknown;
}
