import { registerRootComponent } from 'expo';
import { Root } from './shell/root.tsx';
registerRootComponent(Root);
