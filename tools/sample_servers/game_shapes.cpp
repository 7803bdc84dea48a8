// Functions that open at certain levels, the mount that players get with one of them, and the transformation of
// players who gather a plant.
#include <utility>

#include "messages/appearance.h"
#include "sample_servers/game_world.h"

namespace sample {
namespace {

constexpr int kMounts = 5;          // the function that gives players a mount
constexpr int kWhiteDeer = 1;       // number of the first mount, and of its stage
constexpr int kMountChanged = 6;    // type of a `MsgData_sPlayerShowChanged`
constexpr double kKeepsShape = 10;  // seconds

class Shapes final : public GamePart {
public:
    explicit Shapes(GameWorld& w) : GamePart(w) {
        w.Hear<MsgData_cChangeRideState>([this](GamePlayer& player, const MsgData_cChangeRideState& request) {
            const bool can = IsOpen(player, kMounts) && !player.shape && !world.objects.at(player.id).Dead();
            Ride(player, request.RideState == 1 && can);
        });
    }

    void OnEnter(GamePlayer& player) override {
        player.mount = player.shape = 0;
        levels[player.id] = player.level;
        TellAll(player);
    }
    void OnResume(GamePlayer& player) override { TellAll(player); }
    void OnLevel(GamePlayer& player) override {
        const int before = std::exchange(levels[player.id], player.level);
        for (const auto& [id, level] : world.content.functions) {
            if (level <= before || !IsOpen(player, id)) continue;
            if (id == kMounts) TellMounts(player);
            MsgData_sFunctionOpen opened;
            opened.functionID = u16(id);
            world.Tell(player, opened);
        }
    }
    void OnMap(GamePlayer& player) override {
        TellMounted(player);
        if (player.shape) world.Tell(player, BeginOf(player));
    }
    void OnGather(GamePlayer& player, const GameObject& plant) override {
        const auto kind = world.content.collections.find(plant.kind);
        if (kind == world.content.collections.end() || !kind->second.shape) return;
        player.shape = kind->second.shape;
        ends[player.id] = world.now + kKeepsShape;
        world.TellNear(player, BeginOf(player));
    }
    void OnLeave(GamePlayer& player) override { player.mount = player.shape = 0; }

    void Advance(double) override {
        for (auto& [id, player] : world.players) {
            const auto body = world.objects.find(id);
            if (body == world.objects.end()) continue;  // the player isn't in the game
            if (player.mount && body->second.Dead()) Ride(player, false);
            if (!player.shape || world.now < ends[id]) continue;
            MsgData_sChangeEnd end;
            end.ID = id;
            end.ChangeID = u32(std::exchange(player.shape, 0));
            world.Tell(player, end);  // also while the player's client loads a map
            for (const auto& [other, watcher] : world.players)
                if (other != id && watcher.sees.contains(id)) world.Tell(watcher, end);
        }
    }

private:
    bool IsOpen(const GamePlayer& player, int function) const {
        const auto opens = world.content.functions.find(function);
        return opens != world.content.functions.end() && player.level >= opens->second;
    }
    void TellAll(const GamePlayer& player) {
        MsgData_sFunctionList list;
        for (const auto& [id, level] : world.content.functions)
            if (IsOpen(player, id)) list.functionList.push_back(u16(id));
        list.count = u16(list.functionList.size());
        world.Tell(player, list);
        TellMounts(player);
    }
    void TellMounts(const GamePlayer& player) {
        MsgData_sRideInfo info;
        info.Stage = info.RideID = IsOpen(player, kMounts) ? kWhiteDeer : 0;
        info.RideState = player.mount != 0;
        world.Tell(player, info);
    }
    void Ride(GamePlayer& player, bool rides) {
        player.mount = rides ? kWhiteDeer : 0;
        MsgData_sChangeRideState state;
        state.RideState = rides;
        world.Tell(player, state);
        TellMounted(player);
    }
    MsgData_sChangeBegin BeginOf(const GamePlayer& player) {
        MsgData_sChangeBegin begin;
        begin.ID = player.id;
        begin.ChangeID = u32(player.shape);
        begin.ChangeTime = i32((ends[player.id] - world.now) * 1000);
        return begin;
    }
    void TellMounted(const GamePlayer& player) { world.TellLook(player, kMountChanged, player.mount); }

    std::map<i64, int> levels;   // by player id: the level for which open functions were last sent
    std::map<i64, double> ends;  // by player id: when the transformation ends
};

}  // namespace

std::unique_ptr<GamePart> MakeShapes(GameWorld& world) { return std::make_unique<Shapes>(world); }

}  // namespace sample
