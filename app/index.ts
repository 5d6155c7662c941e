import { registerRootComponent } from 'expo';
import './shell/background.ts';
import { Root } from './shell/root.tsx';

registerRootComponent(Root);
