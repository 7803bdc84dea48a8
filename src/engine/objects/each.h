#pragma once
// EACH(m, with, a, b, c) gives m(with, a) m(with, b) m(with, c), for up to some 80 items.
#define EACH(m, with, ...) __VA_OPT__(EACH_EXPAND(EACH_(m, with, __VA_ARGS__)))
#define EACH_(m, with, item, ...) m(with, item) __VA_OPT__(EACH_AGAIN EACH_PARENS(m, with, __VA_ARGS__))
#define EACH_AGAIN() EACH_
#define EACH_PARENS ()
#define EACH_EXPAND(...) EACH_EXPAND3(EACH_EXPAND3(EACH_EXPAND3(EACH_EXPAND3(__VA_ARGS__))))
#define EACH_EXPAND3(...) EACH_EXPAND2(EACH_EXPAND2(EACH_EXPAND2(EACH_EXPAND2(__VA_ARGS__))))
#define EACH_EXPAND2(...) EACH_EXPAND1(EACH_EXPAND1(EACH_EXPAND1(EACH_EXPAND1(__VA_ARGS__))))
#define EACH_EXPAND1(...) __VA_ARGS__
