import { createStore } from 'zustand/vanilla';
import type { Clock } from '@/utils/async/time';
import { shouldAutoSendTranscript, VOICE_COMMAND_UNDO_WINDOW_MS } from './voiceCommandPayload';
import type { GateOutcome, Instruction, VoiceGateServices } from './voiceGate';

export interface CheckedWords extends Instruction {
    /** Tells two cards apart whose words are the same. */
    id: number;
    isUnsure: boolean;
    /** The words are from one recording, which their speaker has ended. Otherwise the next recording continues them. */
    isWhole: boolean;
    /** These words continue earlier ones, so what is new stands at the end. */
    hasGoneOn: boolean;
    sendState: 'idle' | 'sending' | 'failed';
}

interface SpokenWordsState {
    /** The first is sent to the gate by itself, unless somebody undoes it in time. The next ones wait for their turn. */
    soon: readonly Instruction[];
    /** Waits for the person to check it. */
    toCheck: CheckedWords | null;
    /** The words about which the gate is being asked. */
    underWay: readonly Instruction[];
}

export interface SpokenWordsServices extends Pick<VoiceGateServices, 'giveBack'> {
    clock: Clock;
    confirmMode(): string;
    /** Whether the session's screen is the one in front. */
    isInFront(): boolean;
    /** Whether the app is behind another one, where the phone may end it. */
    isPutAway(): boolean;
    submit(sessionId: string, text: string): Promise<GateOutcome>;
    /** Tells the person, who is looking, that the words were not sent. Called where nothing else says so. */
    tellRefusal(outcome: GateOutcome): void;
}

/** Holds what was heard until the gate has it. Words that do not get there go back to their speaker. */
export class SpokenWords {
    readonly state = createStore<SpokenWordsState>(() => ({ soon: [], toCheck: null, underWay: [] }));
    private timer: unknown;
    /** The text in the card's field. It is not part of the state, so that typing draws nothing but the field. */
    private edited = '';
    private checked = 0;

    constructor(private readonly services: SpokenWordsServices) {}

    /**
     * Takes the words of a new recording. They replace words that still wait to be checked, because the speaker may
     * have said the same anew. Only words that could not be sent go back to their speaker. If the speaker was cut off,
     * the new words are added to the earlier ones, and so are those of each further recording.
     */
    readonly hear = (heard: Instruction, isUnsure: boolean, isWhole: boolean): void => {
        const { confirmMode, isInFront, isPutAway, giveBack } = this.services;
        const { toCheck } = this.state.getState();
        const begun = toCheck && isBegun(toCheck) && toCheck.sessionId === heard.sessionId ? toCheck : null;
        const words = begun ? { ...heard, text: `${this.edited.trim()} ${heard.text.trim()}`.trim() } : heard;
        if (toCheck?.sendState === 'failed' && !begun) this.giveBackChecked();
        else this.discard();
        if (!isInFront()) giveBack(words);
        else if (!begun && isWhole && shouldAutoSendTranscript(confirmMode(), isUnsure)) this.sendSoon(words);
        else {
            const hasGoneOn = begun !== null;
            this.check(words, {
                isUnsure: isUnsure || begun?.isUnsure === true,
                isWhole: isWhole && !hasGoneOn,
                hasGoneOn,
            });
        }
        if (isPutAway()) this.putAway();
    };

    readonly sendSoon = (words: Instruction): void => {
        const { soon } = this.state.getState();
        this.setSoon([...soon, words]);
    };

    readonly undo = (): void => void this.takeNext();

    /** Gives back words that would have been sent by themselves: out of sight nobody could undo that any more. */
    readonly takeBack = (): void => {
        const { soon } = this.state.getState();
        this.setSoon([]);
        // Each goes in front of the draft, so the last one begins.
        for (const words of soon.toReversed()) this.services.giveBack(words);
    };

    private takeNext(): Instruction | undefined {
        const [next, ...others] = this.state.getState().soon;
        this.setSoon(others);
        return next;
    }

    /** The seconds begin for whatever comes first now. */
    private setSoon(soon: readonly Instruction[]): void {
        const [before] = this.state.getState().soon;
        this.state.setState({ soon });
        if (soon[0] !== before) this.countAnew();
    }

    /**
     * Also called when somebody comes back to the app: behind another one the phone halts timers, and then all that are
     * due end at once.
     */
    readonly countAnew = (): void => {
        const { clock } = this.services;
        clock.clearTimeout(this.timer);
        const [next] = this.state.getState().soon;
        if (next) this.timer = clock.setTimeout(() => void this.sendNext(), VOICE_COMMAND_UNDO_WINDOW_MS);
    };

    private check(words: Instruction, how: Pick<CheckedWords, 'isUnsure' | 'isWhole' | 'hasGoneOn'>): void {
        this.edited = words.text;
        this.state.setState({ toCheck: { ...words, ...how, id: this.checked++, sendState: 'idle' } });
    }

    readonly edit = (text: string): void => {
        this.edited = text;
    };

    readonly discard = (): void => this.state.setState({ toCheck: null });

    readonly sendChecked = async (): Promise<void> => {
        const { toCheck } = this.state.getState();
        const text = this.edited.trim();
        if (!toCheck || toCheck.sendState === 'sending' || !text) return;
        const sending: CheckedWords = { ...toCheck, sendState: 'sending' };
        this.state.setState({ toCheck: sending });
        const outcome = await this.submit({ sessionId: toCheck.sessionId, text });
        const isShown = this.state.getState().toCheck === sending;
        if (outcome === 'deny-pending-exists') this.services.tellRefusal(outcome);
        if (isTaken(outcome)) {
            if (isShown) this.discard();
        } else if (isShown) {
            const hasFailed = outcome === 'failed' || outcome === 'send-failed';
            this.state.setState({ toCheck: { ...sending, sendState: hasFailed ? 'failed' : 'idle' } });
            if (this.services.isPutAway()) this.putAway();
        } else this.services.giveBack({ sessionId: toCheck.sessionId, text });
    };

    /**
     * Called when the app goes behind another one. Words that would be sent by themselves are sent at once, because the
     * phone halts timers there. Words that wait to be checked become a draft.
     */
    readonly putAway = (): void => {
        void this.sendWhilePutAway();
        this.giveBackChecked();
    };

    /** Called when the session is no longer in front, or when its screen is removed. */
    readonly leave = (): void => {
        this.takeBack();
        this.giveBackChecked();
        this.discard();
    };

    /** Leaves words alone about which the gate is being asked: they come back with its answer. */
    private giveBackChecked(): void {
        const { toCheck } = this.state.getState();
        if (!toCheck || toCheck.sendState === 'sending') return;
        this.discard();
        this.services.giveBack({ ...toCheck, text: this.edited });
    }

    private async submit(words: Instruction): Promise<GateOutcome> {
        this.state.setState(({ underWay }) => ({ underWay: [...underWay, words] }));
        const outcome = await this.services.submit(words.sessionId, words.text);
        this.state.setState(({ underWay }) => ({ underWay: underWay.filter((others) => others !== words) }));
        return outcome;
    }

    /** One after the other. Whoever comes back meanwhile can undo the rest again. */
    private async sendWhilePutAway(): Promise<void> {
        while (this.services.isPutAway() && this.state.getState().soon.length > 0) await this.sendNext();
    }

    private async sendNext(): Promise<void> {
        const words = this.takeNext();
        if (!words) return;
        const outcome = await this.submit(words);
        if (isTaken(outcome)) return;
        this.services.giveBack(words);
        // Whoever failed to send the words has told so already.
        if (outcome !== 'left' && outcome !== 'send-failed') this.services.tellRefusal(outcome);
    }
}

/** Whether the session has the words, or the gate, which then asks the user about them. */
const isTaken = (outcome: GateOutcome): boolean => outcome === 'sent' || outcome === 'pending';

/** Whether the next recording continues these words. It does not if they are being sent as they are. */
const isBegun = ({ isWhole, sendState }: CheckedWords): boolean => !isWhole && sendState !== 'sending';
