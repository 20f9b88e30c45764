/*
 * Supplies random changes to an account's machines, sessions, projects and feed, as other devices
 * would make them. `events` pairs each change with a weight and leaves it to the caller to choose
 * and run one. Targets are drawn when the list is read, so it has to be read again for each step
 * to reflect what the account holds by then. Changes to an existing machine or session that must
 * encrypt something first check afterwards that their target is still there.
 */
import { encryptBlob } from '@/encryption/blob';
import type { Encryption } from '@/encryption/encryption';
import { sampleMachine, sampleMetadata } from '@/sync/storage/testing/sampleRecords';
import { PICTURE_PREVIEW } from '../computer/media/samples';
import type { Account } from '../relay/accountContext';
import type { Dice } from './dice';
import { SLOWEST_SIGN_MS } from './simulatedAgents';

/**
 * With so few ids, `register` often meets a machine that is already known.
 */
const MACHINES = ['m1', 'm2', 'm3'];
/** The id of one project is the beginning of another's, which the app must not mix up. */
const PROJECTS = ['p1', 'p10', 'p2'];

/** Computers and other phones of an account. They change everything but transcripts. */
export class SimulatedClients {
    constructor(
        private readonly account: Account,
        private readonly encryption: Encryption,
        private readonly dice: Dice,
    ) {}

    /**
     * Each reading draws from the dice, even for events that are not run, so another draw in here
     * alters the course of a given seed. Without a machine or session the target is undefined, and
     * the events that need one do nothing but keep their weight. The weights add up to 28.5, so a
     * removal with 0.5 has a share of one in 57.
     */
    get events(): [weight: number, event: () => unknown][] {
        const { account, dice } = this;
        const { machines, sessions, projects } = account;
        const machine = dice.any(machines.list())?.id;
        const session = dice.any(sessions.list())?.id;
        const project = dice.any(PROJECTS)!;
        return [
            [2, () => this.register(dice.any(MACHINES)!)],
            [3, () => machine && this.rename(machine)],
            [3, () => machine && this.switchOff(machine)],
            [3, () => machine && machines.setActive(machine, true)],
            [0.5, () => machine && machines.remove(machine)],
            [2, () => this.startSession()],
            [0.5, () => session && sessions.remove(session)],
            [3, () => session && sessions.setActivity(session, { active: dice.chance(0.6), thinking: false })],
            [3, () => session && sessions.setProject(session, dice.chance(0.3) ? null : project)],
            [3, () => session && this.changePicture(session)],
            [3, () => this.changeProject(project)],
            [0.5, () => projects.remove(project)],
            [2, () => account.feed.post({ kind: 'text', text: dice.id() })],
        ];
    }

    private async register(id: string): Promise<void> {
        const metadata = await this.encryption.encryptRaw(this.newName());
        this.account.machines.register({ id, metadata, dataEncryptionKey: null });
        await this.beforeFirstSign();
        // The machine may have been removed during the wait for its first sign.
        if (this.account.machines.get(id)) this.account.machines.setActive(id, true);
    }

    private async rename(id: string): Promise<void> {
        const metadata = await this.encryption.encryptRaw(this.newName());
        if (this.account.machines.get(id)) this.account.machines.writeMetadata(id, metadata);
    }

    /** The computer's last state arrives together with the news that the computer is offline. */
    private async switchOff(id: string): Promise<void> {
        const state = await this.encryption.encryptRaw({ status: 'shutting-down' });
        // Looked up after the encryption, with no await from here on, so nothing can remove the
        // machine between the check and the two writes.
        if (!this.account.machines.get(id)) return;
        this.account.machines.writeDaemonState(id, state);
        this.account.machines.setActive(id, false);
    }

    private async startSession(): Promise<void> {
        const metadata = await this.encryption.encryptRaw(sampleMetadata());
        const { sessions } = this.account;
        // The project is drawn from the fixed ids, not from the account's projects, so a session
        // can belong to one that has not been put yet or has been removed.
        const { id } = sessions.create({ metadata, dataEncryptionKey: null, projectId: this.dice.any(PROJECTS) });
        await this.beforeFirstSign();
        if (sessions.get(id)) sessions.setActivity(id, { active: true, thinking: false });
    }

    private beforeFirstSign(): Promise<void> {
        return new Promise((resolve) => setTimeout(resolve, this.dice.below(SLOWEST_SIGN_MS)));
    }

    private async changePicture(sessionId: string): Promise<void> {
        const avatar = await this.newPicture();
        if (this.account.sessions.get(sessionId)) this.account.sessions.setAvatar(sessionId, avatar);
    }

    private async changeProject(id: string): Promise<void> {
        const metadata = await this.encryption.encryptRaw({ name: this.dice.id() });
        const avatar = await this.newPicture();
        // Needs no check for existence, unlike the changes to machines and sessions, because this
        // is also how a project first gets into the account.
        this.account.projects.put({ id, externalId: id, metadata, dataEncryptionKey: null, avatar });
    }

    private newName() {
        return { ...sampleMachine().metadata, displayName: this.dice.id() };
    }

    private async newPicture() {
        // About three in ten pictures are null, so an avatar can also change to none.
        if (this.dice.chance(0.3)) return null;
        const preview = await this.encryption.encryptRaw(PICTURE_PREVIEW);
        // The preview is the same for each picture, so only these two random bytes tell one from
        // another.
        const picture = Uint8Array.of(this.dice.below(256), this.dice.below(256));
        return { preview, picture: encryptBlob(picture, this.encryption.masterBlobKey) };
    }
}
