import { useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { TextEntry } from './form.tsx';
import { space } from './theme.ts';

/**
 * The text of a `SearchBox`. `search` is undefined at first. It follows what is typed on the keyboard's search key, and
 * where `pause` is given also after that many milliseconds without typing.
 */
export function useSearch(pause?: number) {
  const [typed, setTyped] = useState<string>();
  const [search, setSearch] = useState<string>();
  useEffect(() => {
    if (pause === undefined) return;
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
    <TextEntry kind="search" label="Search" {...props} />
  </View>
);

const styles = StyleSheet.create({ box: { padding: space.medium } });
