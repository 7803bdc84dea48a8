#pragma once
#include <map>
#include <string_view>

namespace engine {

// Applies a message of a page to the input and the size of the device's screen. Ignores messages that make no
// sense:
//
//     {"size": [1280, 720]}                 the page's window has this size
//     {"touch": [0, "down", 640, 360]}      a finger, in pixels from the upper left; then "move", "up" or "cancel"
//     {"mouse": [640, 360]}, {"key": ["Escape", "down"]}
//     {"key": ["KeyH", "down"], "letter": "h"}      see `Input::FeedKey`
//     {"wheel": [640, 360, 100]}            scrolls the list under the mouse down by 100 pixels
//     {"type": "text"}                      the open field now says this; with "adds": true, behind the text that
//                                           it had when the entry began, and the letters of keys
//
// Whatever may open a field or end its entry has a "number", which counts upwards.
//
// An empty message lifts the page's fingers and keys: a page that has closed doesn't report it. The fingers of
// several pages count as different ones.
void ApplyPageInput(int page, std::string_view message);
int PageInUse();  // the number of the page that was used last; 0 when none is open
// Returns, for each open page, the "number" of its last message that has taken effect.
const std::map<int, int>& HeardFromPages();

}  // namespace engine
