// Hermes, the phones' JavaScript engine, has no iterator helpers. Lint knows no types, so this catches a helper that is
// called straight on a new iterator; the phone tests catch the others.
const iterator = '[callee.object.callee.property.name=/^(keys|values|entries|matchAll)$/]';
const notOfObject = ':not([callee.object.callee.object.name="Object"])';
const helper = '[callee.property.name=/^(map|filter|take|drop|flatMap|reduce|toArray|forEach|some|every|find)$/]';

export default {
  meta: { name: 'hermes' },
  rules: {
    'no-iterator-helpers': {
      create: context => ({
        [`CallExpression${iterator}${notOfObject}${helper}`]: node =>
          context.report({ node, message: 'Phones lack iterator helpers: spread the iterator into an array first.' }),
      }),
    },
  },
};
