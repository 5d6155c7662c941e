/** Every feature of the server: each file brings its tables and answers its endpoints. */
import './security/gates.ts';
