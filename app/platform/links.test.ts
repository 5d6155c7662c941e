import assert from 'node:assert/strict';
import { test } from 'node:test';
import { callLink, mailLink, smsLink, whatsAppLink } from './links.ts';

test('links carry texts and numbers whole, and nothing else', () => {
  const text = 'Dear A & B,\nRs 50 #7';
  for (const [link, expected] of [
    [callLink('+91 98765-43210'), 'tel:+919876543210'],
    [callLink('*#06#'), 'tel:06'],
    [mailLink('a+b@c.in?bcc=x@y.in'), 'mailto:a%2Bb@c.in%3Fbcc%3Dx%40y.in'],
    [smsLink('98765 43210', text, 'android'), 'sms:+919876543210?body=Dear%20A%20%26%20B%2C%0ARs%2050%20%237'],
    [smsLink('98765 43210', 'Hi', 'ios'), 'sms:+919876543210&body=Hi'],
    [smsLink('98765 43210', 'Hi', 'web'), 'sms:+919876543210?&body=Hi'],
    [
      whatsAppLink(text, '098765 43210', 'android'),
      'whatsapp://send?text=Dear%20A%20%26%20B%2C%0ARs%2050%20%237&phone=919876543210',
    ],
    [whatsAppLink('Hi', '9876543210', 'web'), 'https://wa.me/919876543210?text=Hi'],
    [callLink('+971 501234567'), 'tel:+971501234567'],
    [smsLink('+971 501234567', 'Hi', 'android'), 'sms:+971501234567?body=Hi'],
    [whatsAppLink('Hi', '+971 501234567', 'web'), 'https://wa.me/971501234567?text=Hi'],
    [whatsAppLink('Hi', '00971 501234567', 'web'), 'https://wa.me/971501234567?text=Hi'],
    [whatsAppLink('Hi', '0091 98765 43210', 'web'), 'https://wa.me/919876543210?text=Hi'],
  ])
    assert.equal(link, expected);
});
