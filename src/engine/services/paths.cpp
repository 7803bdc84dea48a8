#include "engine/services/paths.h"

namespace engine {

PathSet& Paths() {
    static PathSet& paths = *new PathSet;
    return paths;
}

}  // namespace engine
