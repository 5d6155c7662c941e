import { useEffect } from 'react';
import { DEMO_DONE_URL, type IntroSlide } from '../../protocol/society/societies.ts';
import { Slides } from '../common/blocks/slides.tsx';
import { useBackKey, type ScreenProps } from '../common/navigation/navigation.tsx';
import { useAction } from '../common/requests/loading.ts';

/** Shown once a society is founded, before its wings are set up. */
export function AdminIntroWings({ navigation, route }: ScreenProps<{ data?: IntroSlide[] }>) {
  const slides = route.params.data ?? [];
  const isEmpty = !slides.length;
  const openWings = () => navigation.replace('Wings');
  const seen = useAction(DEMO_DONE_URL, { title: 'Error', silent: true, done: openWings });
  useBackKey(openWings);
  useEffect(() => {
    if (isEmpty) navigation.replace('Wings');
  }, [isEmpty, navigation]);
  return <Slides slides={slides} busy={seen.busy} onDone={() => seen.run({})} />;
}
