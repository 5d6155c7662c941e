import { useEffect, useState } from 'react';
import { Keyboard, StyleSheet, Text, View } from 'react-native';
import { useTheme } from '../theme/role.tsx';
import { s, space } from '../theme/theme.ts';
import { TextEntry } from './form.tsx';
import { Button } from './press.tsx';

/**
 * The text of a `SearchBox`. `search` is undefined at first. It follows what is typed after `pause` milliseconds without
 * typing, or on the keyboard's search key, so that a list always shows what its box says.
 */
export function useSearch(pause = 500) {
  const [typed, setTyped] = useState<string>();
  const [search, setSearch] = useState<string>();
  useEffect(() => {
    const timer = setTimeout(() => setSearch(typed), pause);
    return () => clearTimeout(timer);
  }, [typed, pause]);
  return { search, box: { value: typed ?? '', onChange: setTyped, onSubmit: () => setSearch(typed) } };
}

type SearchBoxProps = {
  placeholder: string;
  value: string;
  onChange: (text: string) => void;
  onSubmit: () => void;
  autoFocus?: boolean;
};

/** Put it `above` a list. */
export const SearchBox = (props: SearchBoxProps) => (
  <View style={styles.box}>
    <TextEntry kind="search" label="Search" selectTextOnFocus {...props} />
  </View>
);

type SearchFormProps = Pick<SearchBoxProps, 'value' | 'onChange' | 'onSubmit'> & { hint?: string; busy?: boolean };

/** A box with a "Search" button, for a screen on which typing alone does not search. */
export function SearchForm({ onSubmit, hint, busy, ...field }: SearchFormProps) {
  const theme = useTheme();
  const submit = () => {
    Keyboard.dismiss();
    onSubmit();
  };
  return (
    <View style={[styles.box, s.gap]}>
      <TextEntry kind="search" label="Search" placeholder="Search" {...field} onSubmit={submit} />
      {hint && <Text style={theme.caption}>{hint}</Text>}
      <Button text="Search" icon="search" busy={busy} onPress={submit} />
    </View>
  );
}

const styles = StyleSheet.create({ box: { padding: space.medium } });
