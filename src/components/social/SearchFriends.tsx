/*
 * Searches users by name as the query changes and lets the user send friend requests from the
 * results. The query goes through useSearch to findUsers, and the rows are drawn from what comes
 * back. A request runs through add, which marks the row as busy and keeps the answered profile in
 * asked, where it takes precedence over the older search result.
 */
import { useState } from 'react';
import { TextInput, View } from 'react-native';
import { KeyboardAvoidingView } from 'react-native-keyboard-controller';
import { StyleSheet, useUnistyles } from 'react-native-unistyles';
import { ItemGroup } from '@/components/kit/list/ItemGroup';
import { ItemList } from '@/components/kit/list/ItemList';
import { PageNotice } from '@/components/kit/PageNotice';
import { Spinner } from '@/components/kit/Spinner';
import { Typography } from '@/constants/Typography';
import { Modal } from '@/modal/Modal';
import { searchUsersByUsername } from '@/sync/relay/resources/apiFriends';
import { sync } from '@/sync/sync';
import { t } from '@/text/t';
import { summarizeError } from '@/utils/errors/errorSummary';
import { HttpError } from '@/utils/errors/httpError';
import type { UserProfile } from '@/wire/users';
import { askFriendship } from './askFriendship';
import { UserSearchResult } from './UserSearchResult';
import { useSearch } from './useSearch';

/** Typing more letters finds those who are not among these. */
const MOST_RESULTS = 100;

/**
 * Without credentials the result is an empty list, which looks the same as finding nobody. Spaces
 * around the query are dropped, so " ann " searches for "ann". An error is not caught here and
 * goes to useSearch.
 */
async function findUsers(query: string): Promise<UserProfile[]> {
    const credentials = sync.getCredentials();
    if (!credentials) return [];
    const users = await searchUsersByUsername(credentials, query.trim(), { impatient: true, attempts: 1 });
    // Of 250 users found, the first 100 are kept, in the order received.
    return users.slice(0, MOST_RESULTS);
}

/**
 * Returning null lets add carry on after a failure as if no user had come back.
 */
function tellRequestFailure(error: unknown): null {
    console.error('Failed to send friend request:', summarizeError(error));
    // Adding oneself is recognised by a word in the error's detail, so this depends on the relay's
    // wording. Other failures get the general message.
    const isOneself = error instanceof HttpError && error.detail.includes('yourself');
    Modal.alert(t(isOneself ? 'friends.cannotAddYourself' : 'errors.failedToSendRequest'));
    return null;
}

export function SearchFriends() {
    const { placeholder } = useUnistyles().theme.colors.input;
    const [query, setQuery] = useState('');
    // Holds one id at a time. While it is set the text field cannot be edited, so typing does not
    // replace the results during a request.
    const [processedId, setProcessedId] = useState<string | null>(null);
    /**
     * The users who were sent a request, as the relay described them afterwards. The search results are older than
     * that.
     */
    const [asked, setAsked] = useState<ReadonlyMap<string, UserProfile>>(new Map());
    const { results, isSearching } = useSearch(query, findUsers);

    // For "u1" the row turns busy, the request is awaited, a returned profile is stored under
    // "u1", and the row is released. The release needs no finally, because tellRequestFailure has
    // already turned a rejection into null.
    const add = async (id: string) => {
        setProcessedId(id);
        const user = await askFriendship(id).catch(tellRequestFailure);
        // A new Map is needed for React to see a change, and building it from the latest state
        // keeps the users asked before.
        if (user) setAsked((others) => new Map(others).set(id, user));
        setProcessedId(null);
    };
    // A profile in asked replaces the found one in the same row, without changing the order. Taps
    // are "handled" by the list, so a button in a row works at the first tap while the keyboard is
    // open.
    return (
        <KeyboardAvoidingView automaticOffset behavior="padding" style={page}>
            <ItemList keyboardShouldPersistTaps="handled">
                <ItemGroup title={t('friends.searchInstructions')}>
                    <View style={styles.fieldRow}>
                        <TextInput
                            disableFullscreenUI
                            aria-label={t('friends.searchInstructions')}
                            value={query}
                            placeholder={t('friends.searchPlaceholder')}
                            placeholderTextColor={placeholder}
                            autoCapitalize="none"
                            autoCorrect={false}
                            returnKeyType="search"
                            editable={processedId === null}
                            style={styles.field}
                            onChangeText={setQuery}
                        />
                        {isSearching ? <Spinner label={t('friends.searching')} style={styles.spinner} /> : null}
                    </View>
                </ItemGroup>
                <ItemGroup containerStyle={styles.results}>
                    {results.map((user) => (
                        <UserSearchResult
                            key={user.id}
                            user={asked.get(user.id) ?? user}
                            isProcessing={user.id === processedId}
                            onAddFriend={() => void add(user.id)}
                        />
                    ))}
                    {results.length === 0 ? <NoResults isSearching={isSearching} query={query} /> : null}
                </ItemGroup>
            </ItemList>
        </KeyboardAvoidingView>
    );
}

/**
 * The order of the cases matters: a running search hides both other notices. A query of spaces
 * alone counts as empty and gets the instructions, not the notice that nobody was found.
 */
function NoResults({ isSearching, query }: { isSearching: boolean; query: string }) {
    if (isSearching) return <PageNotice isBusy text={t('friends.searching')} />;
    if (query.trim()) return <PageNotice title={t('friends.noUserFound')} text={t('friends.checkUsername')} />;
    return <PageNotice title={t('friends.howToFind')} text={t('friends.findInstructions')} />;
}

const page = { flex: 1 };

/**
 * The spinner floats over the field, 16 from its right edge. The field's right padding of 52 keeps
 * the text from running under it.
 */
const styles = StyleSheet.create((theme) => ({
    fieldRow: { justifyContent: 'center' },
    field: {
        ...Typography.default(),
        minHeight: 52,
        borderRadius: 14,
        outlineOffset: -2,
        paddingLeft: 16,
        paddingRight: 52,
        fontSize: 16,
        color: theme.colors.text,
    },
    spinner: { position: 'absolute', right: 16 },
    results: { minHeight: 200 },
}));
