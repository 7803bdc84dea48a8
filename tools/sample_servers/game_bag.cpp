// The items of players: picking them up, wearing and using them.
#include <algorithm>
#include <utility>

#include "sample_servers/game_world.h"

namespace sample {
namespace {

// Keeps two bags for each player, one of carried and one of worn items, and answers the client's
// requests to swap, use and discard items. The bags are created when a player first enters and
// stay here under the player's id, so a later entry finds them again. Full lists go out on
// entering and resuming; after that, small messages report single changes. What lies in the worn
// slots of `kSeen` is copied to fields of the player, and from there to the look that others see.
constexpr int kCommon = 0, kWorn = 1;  // numbers of the bags: carried and worn items
// Positions count from 0, so carried items lie at 0 to 59 and worn ones at 0 to 11. Move refuses a
// target outside these ranges.
constexpr int kSlots = 60, kPlaces = 12;
// The worn items that others see.
constexpr struct {
    int slot;    // in the bag of worn items
    int change;  // type of a `MsgData_sPlayerShowChanged`
    // The player's field with the id of the item in `slot`, 0 if the slot is empty. Swap keeps the
    // two equal.
    int GamePlayer::*item;
} kSeen[] = {{0, 4, &GamePlayer::weapon}, {1, 3, &GamePlayer::coat}};

class Bag final : public GamePart {
public:
    explicit Bag(GameWorld& w) : GamePart(w) {
        w.Hear<MsgData_cSwapItem>(
            [this](GamePlayer& player, const MsgData_cSwapItem& request) { Swap(player, request); });
        w.Hear<MsgData_cUseItem>(
            [this](GamePlayer& player, const MsgData_cUseItem& request) { Use(player, request); });
        w.Hear<MsgData_cDiscardItem>(
            [this](GamePlayer& player, const MsgData_cDiscardItem& request) { Discard(player, request); });
    }

    void OnEnter(GamePlayer& player) override {
        auto& mine = bags[player.id];
        // Only a player without bags gets the first items. Doing this at a later entry would
        // overwrite what the player wears by then.
        if (mine.empty()) {
            // Creates the empty bag, because TellAll lists only bags that exist and Move refuses
            // the others.
            mine[kCommon];
            Slots& worn = mine[kWorn];
            for (const auto& seen : kSeen)
                if (const int id = player.*seen.item) worn[seen.slot] = {++lastId, id, 1};
        }
        TellAll(player);
    }
    void OnResume(GamePlayer& player) override { TellAll(player); }
    void OnMap(GamePlayer& player) override {
        for (const auto& seen : kSeen) world.TellLook(player, seen.change, player.*seen.item);
    }

    // Stores either the whole count or nothing: the room is checked before the first item is
    // added, so a refusal leaves the bag as it was.
    bool Store(GamePlayer& player, int id, int count) override {
        const Slots& slots = bags[player.id][kCommon];
        const int most = KindOf(id).most;
        // Free slots count as full stacks, started stacks with what they still lack. With 58 slots
        // taken, stacks of at most 10 and one stack of 7, there is room for 2 * 10 + 3 = 23.
        int room = (kSlots - int(slots.size())) * most;
        for (const auto& [pos, item] : slots)
            if (item.id == id) room += most - item.count;
        if (room < count) return false;
        for (int i = 0; i < count; ++i) Add(player, id);
        return true;
    }

private:
    struct Item {
        i64 uid;
        int id, count;
    };
    using Slots = std::map<int, Item>;

    ItemKind KindOf(int id) const {
        const auto kind = world.content.items.find(id);
        return kind == world.content.items.end() ? ItemKind() : kind->second;
    }
    template <class R>
    static R Record(int bag, int pos, const Item& item) {
        R record;
        record.UID = item.uid;
        record.ID = item.id;
        record.Count = item.count;
        record.Bag = bag;
        record.Pos = pos;
        return record;
    }
    template <class R>
    void Send(const GamePlayer& player, i16 id, const R& record) {
        world.server.SendTo(player.connection, id, record);
    }

    void TellAll(const GamePlayer& player) {
        for (const auto& [bag, slots] : bags[player.id]) {
            MsgData_sQueryItemResult list;
            list.ID = player.id;
            list.Bag = bag;
            list.Size = bag == kCommon ? kSlots : kPlaces;
            for (const auto& [pos, item] : slots)
                list.ItemInfoList.push_back(
                    std::make_shared<MsgData_sItemInfo>(Record<MsgData_sItemInfo>(bag, pos, item)));
            list.ItemCount = u32(list.ItemInfoList.size());
            Send(player, MsgData_sQueryItemResult::kRawId, list);
        }
    }

    // Adds a single item, to the first stack that isn't full or else in a new slot. It doesn't
    // check the size of the bag, so the caller must have done that, as Store does.
    void Add(const GamePlayer& player, int id) {
        Slots& slots = bags[player.id][kCommon];
        for (auto& [pos, item] : slots)
            if (item.id == id && item.count < KindOf(id).most) {
                ++item.count;
                return Send(player, MsgData_sItemUpdate::kRawId, Record<MsgData_sItemUpdate>(kCommon, pos, item));
            }
        // Takes the lowest free position: if 0, 1 and 3 are taken, the item goes to 2.
        int pos = 0;
        while (slots.contains(pos)) ++pos;
        const Item& item = slots[pos] = {++lastId, id, 1};
        Send(player, MsgData_sItemAdd::kRawId, Record<MsgData_sItemAdd>(kCommon, pos, item));
    }
    // Drops the whole stack at the position, however many items it holds.
    void Remove(const GamePlayer& player, int pos) {
        bags[player.id][kCommon].erase(pos);
        MsgData_sItemDel gone;
        gone.Bag = kCommon;
        gone.Pos = pos;
        Send(player, MsgData_sItemDel::kRawId, gone);
    }

    // Answers the request, then brings the player's visible items and attributes in line with the
    // bag of worn items.
    void Swap(GamePlayer& player, const MsgData_cSwapItem& request) {
        MsgData_sSwapItemResult answer;
        answer.SrcBag = request.SrcBag;
        answer.DstBag = request.DstBag;
        answer.SrcPos = request.SrcPos;
        answer.DstPos = request.DstPos;
        answer.Result = Move(bags[player.id], request) ? 0 : -1;
        Send(player, MsgData_sSwapItemResult::kRawId, answer);

        const Slots& worn = bags[player.id][kWorn];
        // Only a difference is told to others. Taking off the weapon empties slot 0, so `weapon`
        // becomes 0 and change 4 goes out. After a refused move the ids are the same and nothing
        // is sent here.
        for (const auto& seen : kSeen) {
            const auto item = worn.find(seen.slot);
            const int id = item == worn.end() ? 0 : item->second.id;
            if (std::exchange(player.*seen.item, id) != id) world.TellLook(player, seen.change, id);
        }
        world.SetStrength(player, world.objects.at(player.id));
        world.TellAttributes(player);
    }
    // Moves an item to another position and brings back what was lying there. Returns false, with
    // both bags unchanged, if the source is empty or one of the two items doesn't fit its new
    // position.
    bool Move(std::map<int, Slots>& mine, const MsgData_cSwapItem& request) const {
        const auto fits = [&](const Slots::node_type& item, int bag, int pos) {
            return item.empty() || bag != kWorn || KindOf(item.mapped().id).place == pos;
        };
        // Checks the numbers of the bags before the lookups below, which would otherwise create a
        // bag for each unknown number.
        if (!mine.contains(request.SrcBag) || !mine.contains(request.DstBag) || request.DstPos < 0 ||
            request.DstPos >= (request.DstBag == kCommon ? kSlots : kPlaces))
            return false;
        Slots &from = mine[request.SrcBag], &to = mine[request.DstBag];
        // Takes both nodes out first, so that neither position is occupied when they are put back.
        // If source and target are the same position, `other` is empty and the item simply
        // returns.
        auto item = from.extract(request.SrcPos), other = to.extract(request.DstPos);
        const bool moves =
            item && fits(item, request.DstBag, request.DstPos) && fits(other, request.SrcBag, request.SrcPos);
        if (moves) std::swap(item, other);
        // Gives the node its new key and inserts it. A sword from position 5 gets key 0 in the
        // worn bag, and the old weapon gets key 5; the items themselves aren't copied.
        const auto put = [](Slots& slots, int pos, Slots::node_type& node) {
            if (!node) return;
            node.key() = pos;
            slots.insert(std::move(node));
        };
        put(from, request.SrcPos, item);
        put(to, request.DstPos, other);
        return moves;
    }

    void Use(GamePlayer& player, const MsgData_cUseItem& request) {
        Slots& slots = bags[player.id][kCommon];
        const auto slot = slots.find(request.Pos);
        GameObject& body = world.objects.at(player.id);
        MsgData_sUseItemResult answer;
        answer.Bag = request.Bag;
        answer.Pos = request.Pos;
        answer.Count = 1;
        const ItemKind kind = slot == slots.end() ? ItemKind() : KindOf(slot->second.id);
        // Refuses before anything changes. The check of `kind` also covers an empty position, so
        // `slot` is valid below.
        if (request.Bag != kCommon || body.Dead() || (!kind.heals && !kind.buff)) {
            answer.Result = -1;
            return Send(player, MsgData_sUseItemResult::kRawId, answer);
        }
        Item& item = slot->second;
        answer.ID = item.id;
        // Healing stops at full health: 80 of 100 with an item that heals 50 gives 100, not 130.
        body.hp = std::min(body.maxHp, body.hp + kind.heals);
        world.TellAttributes(player);
        Send(player, MsgData_sUseItemResult::kRawId, answer);
        // Other parts act on the use here; the buffs, for example, add the item's buff to the
        // player.
        world.EachPart([&](GamePart& part) { part.OnUse(player, kind); });
        if (--item.count > 0)
            return Send(player, MsgData_sItemUpdate::kRawId,
                        Record<MsgData_sItemUpdate>(kCommon, request.Pos, item));
        Remove(player, request.Pos);
    }

    void Discard(const GamePlayer& player, const MsgData_cDiscardItem& request) {
        // Only carried items can be discarded; worn ones must be moved to the other bag first.
        const bool can = request.Bag == kCommon && bags[player.id][kCommon].contains(request.Pos);
        MsgData_sDiscardItemResult answer;
        answer.Result = can ? 0 : -1;
        answer.Bag = request.Bag;
        answer.Pos = request.Pos;
        Send(player, MsgData_sDiscardItemResult::kRawId, answer);
        if (can) Remove(player, request.Pos);
    }

    std::map<i64, std::map<int, Slots>> bags;  // by player id, then by bag number
    // Shared by the bags of all players, so no two stacks get the same uid.
    i64 lastId = 0;
};

}  // namespace

std::unique_ptr<GamePart> MakeBag(GameWorld& world) { return std::make_unique<Bag>(world); }

}  // namespace sample
