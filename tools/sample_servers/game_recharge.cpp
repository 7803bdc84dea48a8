// Gives an order number to each purchase with real money. The phone's channel takes the payment. This server
// delivers no goods.
#include "messages/account.h"
#include "sample_servers/game_world.h"

namespace sample {
namespace {

class Recharge final : public GamePart {
public:
    explicit Recharge(GameWorld& w) : GamePart(w) {
        w.Hear<MsgData_cGetQvuRechargeorder>(
            [this](GamePlayer& player, const MsgData_cGetQvuRechargeorder& request) {
                MsgData_sGetQvelRechargeorder order;
                order.OrderID = ++lastOrder;
                order.GoodSID = request.GoodsId;
                world.Tell(player, order);
            });
    }

private:
    i32 lastOrder = 0;
};

}  // namespace

std::unique_ptr<GamePart> MakeRecharge(GameWorld& world) { return std::make_unique<Recharge>(world); }

}  // namespace sample
