/** Does nothing on the phone, where Unistyles works without help. */
export function mendStyles(): void {}
