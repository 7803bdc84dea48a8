#pragma once
#include <initializer_list>
#include <string_view>

// For the readers of assets: logs mistakes in the file that `Assets::Read` is reading. The rest of the file still
// counts.
namespace engine {

class Json;

void TellMistake(std::string_view what);
// Names each key that isn't `known`, because it is probably misspelt. `owner`: "a clip".
void CheckKeys(const Json& j, std::string_view owner, std::initializer_list<std::string_view> known);

}  // namespace engine
