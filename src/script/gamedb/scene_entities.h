#pragma once
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/objects/shared.h"
#include "engine/services/byte_reader.h"
#include "engine/services/files.h"
#include "engine/services/math.h"
#include "script/gamedb/xml_node.h"

// Kinds of things on a map: monsters, NPCs, things to collect, portals, birth effects and way points.
enum EntityConfigType : int {
    ECT_MONSTER = 0,
    ECT_NPC = 1,
    ECT_COLLECTION = 2,
    ECT_PORTAL = 3,
    ECT_BIRTH = 4,
    ECT_WAYPOINT = 5,
};

struct SceneEntityConfig : engine::Shared {
    int configID = 0;
    int modelID = 0;  // not read from a file
    int waveSeq = 0;
    engine::Vec3 position{};
    int index = 0;                               // the number of a way point
    std::optional<std::vector<int>> neighbours;  // way points only: numbers of the way points linked to it

    void ReadProtalBinary(engine::ByteReader& br);
    void WriteProtalBinary(engine::Bytes& out) const;
};

struct SceneEntitySet : engine::Shared {
    EntityConfigType type{};
    std::vector<std::shared_ptr<SceneEntityConfig>> entityList;  // in the order of the file

    // Read and write the binary file of a map's portals: type (one byte), count, records; little-endian. Reading
    // throws when the data ends before the last record.
    void ReadProtalBinary(engine::ByteReader& br);
    void WriteProtalBinary(engine::Bytes& out) const;
};
using SceneEntitySetList = std::vector<std::shared_ptr<SceneEntitySet>>;

// Returns a set for each known group below the element "First", in document order. Throws FormatError.
SceneEntitySetList ReadSceneEntities(XmlNode first);
std::shared_ptr<SceneEntitySet> ReadSceneEntityGroup(XmlNode group, EntityConfigType type);

// ---- for the map tools: a thing that can be placed on a map

enum class MonsterType : int { none, monster, npc, collection, portal, specail, birth, area, point };

struct MonsterExcelData {
    MonsterExcelData(int id, int editorType, std::string name, int type, int modelId, std::string path)
        : id(id),
          name(std::move(name)),
          type(type),
          editorType(editorType),
          modelPath(std::move(path)),
          modelId(modelId) {}
    MonsterExcelData(std::string name, int type) : name(std::move(name)), type(type) {}
    static std::string_view GetMonterTypeStrName(MonsterType type);

    int id = 0;
    std::string name;
    int type = 0;
    int editorType = 0;
    std::string modelPath;
    int modelId = 0;
};
