/*
 * Converts the things placed on a map between files and `SceneEntitySet` objects. On the XML path,
 * `ReadSceneEntities` hands each known group to `ReadSceneEntityGroup`, which builds one set from
 * it. The binary path reads or writes a single set as a type, a count and records, and both
 * directions take their field order from `BinaryFields`. The binary records carry no way point
 * links, so those come from XML only.
 */
#include "script/gamedb/scene_entities.h"

#include <type_traits>

#include "engine/services/text.h"

namespace {

// Goes through unsigned so that a negative value yields its two's complement bytes, lowest first:
// -2 is written as FE FF FF FF.
void WriteInt32(engine::Bytes& out, std::int32_t value) {
    for (int shift = 0; shift < 32; shift += 8) out.push_back(std::uint8_t(std::uint32_t(value) >> shift));
}

// Visits the fields of a record in the order of the file, for both reading and writing.
template <class Entity, class Visit>
void BinaryFields(Entity& entity, Visit visit) {
    visit(entity.configID);
    visit(entity.waveSeq);
    visit(entity.index);
    visit(entity.position.x);
    visit(entity.position.y);
    visit(entity.position.z);
}

struct Group {
    std::string_view name;
    EntityConfigType type;
};
constexpr Group kGroups[] = {{"monster", ECT_MONSTER}, {"npc", ECT_NPC},     {"collection", ECT_COLLECTION},
                             {"portal", ECT_PORTAL},   {"birth", ECT_BIRTH}, {"point", ECT_WAYPOINT}};

std::vector<int> ReadLinks(XmlNode e) {
    std::vector<int> links;
    const std::string_view text = e.Text("pointRalations");
    if (text.empty()) return links;
    for (const std::string& number : engine::Split(text, ',')) {
        auto link = engine::ParseInt(number);
        // `Malformed` must not return, because the next line dereferences `link`.
        if (!link) e.Malformed("pointRalations", "a list of integers");
        links.push_back(*link);
    }
    return links;
}

}  // namespace

void SceneEntityConfig::ReadProtalBinary(engine::ByteReader& br) {
    BinaryFields(*this, [&](auto& field) {
        const auto stored = br.Read<std::int32_t>();
        // `field` is a reference here, so the reference is stripped before the type test. Floats
        // are stored as whole thousandths: 1500 becomes 1.5.
        if constexpr (std::is_same_v<std::remove_reference_t<decltype(field)>, float>)
            field = float(stored) / 1000.0f;
        else
            field = stored;
    });
}

void SceneEntityConfig::WriteProtalBinary(engine::Bytes& out) const {
    BinaryFields(*this, [&](auto field) {
        // `field` is a copy here, so its type needs no stripping. Digits beyond the thousandths
        // are cut off: 1.2345 is stored as 1234.
        if constexpr (std::is_same_v<decltype(field), float>)
            WriteInt32(out, engine::TruncToInt(field * 1000.0f));
        else
            WriteInt32(out, field);
    });
}

void SceneEntitySet::ReadProtalBinary(engine::ByteReader& br) {
    type = EntityConfigType(br.Read<std::uint8_t>());
    entityList.clear();
    const auto count = br.Read<std::int32_t>();
    // A count of zero or below leaves the list empty.
    for (std::int32_t i = 0; i < count; ++i) {
        auto entity = std::make_shared<SceneEntityConfig>();
        entity->ReadProtalBinary(br);
        entityList.push_back(std::move(entity));
    }
}

void SceneEntitySet::WriteProtalBinary(engine::Bytes& out) const {
    out.push_back(std::uint8_t(type));
    // The count must match the records that follow, since reading has no end mark. Each record
    // takes 24 bytes, so a set of two takes 1 + 4 + 48 = 53.
    WriteInt32(out, std::int32_t(entityList.size()));
    for (const auto& entity : entityList) entity->WriteProtalBinary(out);
}

std::shared_ptr<SceneEntitySet> ReadSceneEntityGroup(XmlNode group, EntityConfigType type) {
    auto set = std::make_shared<SceneEntitySet>();
    set->type = type;
    for (XmlNode e : group) {
        auto entity = std::make_shared<SceneEntityConfig>();
        e.Read("id", entity->configID);
        e.Read("wave_index", entity->waveSeq);
        e.Read("index", entity->index);
        entity->position = e.Point("x", "y", "z");
        // A way point without links gets an empty list, while other kinds keep no list at all.
        if (type == ECT_WAYPOINT) entity->neighbours = ReadLinks(e);
        set->entityList.push_back(std::move(entity));
    }
    return set;
}

SceneEntitySetList ReadSceneEntities(XmlNode first) {
    SceneEntitySetList sets;
    // Unknown groups are passed over, and a group name that occurs twice gives two sets.
    for (XmlNode group : first)
        for (const Group& known : kGroups)
            if (group.Name() == known.name) sets.push_back(ReadSceneEntityGroup(group, known.type));
    return sets;
}

// The names are indexed by the value of `MonsterType`, so both must keep the same order. `none`
// and values outside the table give an empty text.
std::string_view MonsterExcelData::GetMonterTypeStrName(MonsterType type) {
    constexpr std::string_view kNames[] = {"",     "怪物",   "NPC",    "采集", "传送门",
                                           "特殊", "出生点", "安全区", "路点"};
    const int index = int(type);
    return index >= 0 && index < int(std::size(kNames)) ? kNames[index] : "";
}
