import { createStore } from 'zustand/vanilla';
import type { Clock } from '@/utils/async/time';
import { shouldAutoSendTranscript, VOICE_COMMAND_UNDO_WINDOW_MS } from './voiceCommandPayload';
import type { GateOutcome, Instruction, VoiceGateServices } from './voiceGate';

export interface CheckedWords extends Instruction {
    /** The same may be said twice. */
    id: number;
    isUnsure: boolean;
    /** From one recording, which their speaker has ended. Otherwise what is heard next goes on from them. */
    isWhole: boolean;
    /** Something has gone on from earlier words: what is new stands at the end. */
    hasGoneOn: boolean;
    sendState: 'idle' | 'sending' | 'failed';
}

interface SpokenWordsState {
    /** Goes to the gate by itself, unless it is undone in time. */
    soon: Instruction | null;
    /** Waits for the person to check it. */
    toCheck: CheckedWords | null;
    /** The gate is being asked about them. */
    underWay: readonly Instruction[];
}

export interface SpokenWordsServices extends Pick<VoiceGateServices, 'giveBack'> {
    clock: Clock;
    confirmMode(): string;
    /** The session's screen is the one in front. */
    isInFront(): boolean;
    /** The app is behind another one, where the phone may end it. */
    isPutAway(): boolean;
    submit(sessionId: string, text: string): Promise<GateOutcome>;
    /** The person is looking, and nothing else would say that the words were not sent. */
    tellRefusal(outcome: GateOutcome): void;
}

/** What was heard, until the gate has it. Whatever does not get there goes back to its speaker. */
export class SpokenWords {
    readonly state = createStore<SpokenWordsState>(() => ({ soon: null, toCheck: null, underWay: [] }));
    private timer: unknown;
    /** What the card's field holds. A letter draws nothing but the field. */
    private edited = '';
    private checked = 0;

    constructor(private readonly services: SpokenWordsServices) {}

    /**
     * Until now, what was heard before has stood: the speaker may have said it anew, unless it was to be sent as it was.
     * Whoever was cut off goes on from there, and adds to that with each further recording.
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
        this.takeBack();
        this.state.setState({ soon: words });
        this.timer = this.services.clock.setTimeout(() => void this.sendNow(words), VOICE_COMMAND_UNDO_WINDOW_MS);
    };

    readonly undo = (): void => {
        this.services.clock.clearTimeout(this.timer);
        this.state.setState({ soon: null });
    };

    /** Out of sight nobody could undo it any more. */
    readonly takeBack = (): void => {
        const { soon } = this.state.getState();
        if (!soon) return;
        this.undo();
        this.services.giveBack(soon);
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

    /** What sends itself does so at once, since the phone halts timers there. What waits for its speaker rests as a draft. */
    readonly putAway = (): void => {
        const { soon } = this.state.getState();
        if (soon) void this.sendNow(soon);
        this.giveBackChecked();
    };

    /** The session is no longer in front, or its screen goes for good. */
    readonly leave = (): void => {
        this.takeBack();
        this.giveBackChecked();
        this.discard();
    };

    /** Words that the gate is being asked about come back with its answer. */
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

    private async sendNow(words: Instruction): Promise<void> {
        this.undo();
        const outcome = await this.submit(words);
        if (isTaken(outcome)) return;
        this.services.giveBack(words);
        // Who has refused to send it has said so.
        if (outcome !== 'left' && outcome !== 'send-failed') this.services.tellRefusal(outcome);
    }
}

/** By the session, or by the gate, which asks about them. */
const isTaken = (outcome: GateOutcome): boolean => outcome === 'sent' || outcome === 'pending';

/** Whoever has sent them as they are does not go on from there. */
const isBegun = ({ isWhole, sendState }: CheckedWords): boolean => !isWhole && sendState !== 'sending';
