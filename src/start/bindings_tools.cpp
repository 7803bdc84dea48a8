#include "assets/sg_utils.h"
#include "assets/update_driver.h"
#include "core/common_tools.h"
#include "core/cs_converter.h"
#include "core/event_parameter.h"
#include "engine/interface/canvas_group.h"
#include "engine/interface/widgets.h"
#include "engine/objects/class.h"
#include "engine/services/text.h"
#include "hud/texts/fly_text_curve.h"
#include "lua/lua_handle.h"
#include "world/things/status_object.h"

using engine::Bytes;
using engine::Class;

namespace {

std::int32_t ToInt32(const engine::Value& value) {
    if (value.IsNone()) return 0;
    std::int64_t number = 0;
    if (auto* text = value.If<std::string>()) {
        auto parsed = engine::ParseInt(*text);
        if (!parsed) throw engine::TypeError("ToInt32: \"" + *text + "\" is not an integer");
        return *parsed;
    }
    if (auto* flag = value.If<bool>()) return *flag;
    if (auto* real = value.If<double>()) {
        if (!(std::abs(*real) <= 2147483648.0)) throw engine::TypeError("ToInt32: the number is too large");
        number = engine::RoundHalfEven(*real);
    } else {
        number = value.As<std::int64_t>();
    }
    if (number != std::int32_t(number)) throw engine::TypeError("ToInt32: the number is too large");
    return std::int32_t(number);
}

// Decodes a list of bytes in place and returns it. A text can't be changed, so a new one is returned.
engine::Value TextDecodeInPlace(const engine::Value& data) {
    if (auto* text = data.If<std::string>()) {
        std::string decoded = *text;
        return CommonTools::TextDecode(decoded);
    }
    auto decode = [](const engine::Value& byte) {
        std::array<std::uint8_t, 1> one{byte.As<std::uint8_t>()};
        return engine::Value(CommonTools::TextDecode(one)[0]);
    };
    if (auto* table = data.If<std::shared_ptr<engine::ScriptTable>>()) {
        for (std::size_t i = 1, n = (*table)->Count(); i <= n; ++i) (*table)->Set(i, decode((*table)->Get(i)));
    } else if (auto* view = data.If<std::shared_ptr<engine::View>>(); view && (*view)->Valid() && (*view)->list) {
        const engine::ListOps& list = *(*view)->list;
        void* const bytes = (*view)->data;
        for (std::size_t i = 0; i < list.count(bytes); ++i) list.set(bytes, i, decode(list.get(bytes, i)));
    } else if (!data.IsNone()) {
        engine::ThrowTypeError("list of bytes", data);
    }
    return data;
}

}  // namespace

void CommonTools::Describe(Class<CommonTools>& c) {
    using T = CommonTools;
    c.Name("CommonTools");
    c.StaticField("luaKey", &luaKey).StaticField("codeKey", &codeKey).StaticField("textEncode", &textEncode);
    c.Static("TextDecode", &TextDecodeInPlace);
    c.Static("BytesToString", [](const Bytes& bytes) { return BytesToString(bytes); });
    c.Static("BytesToString2",
             [](const Bytes& bytes, int pos, int maxLen) { return BytesToString2(bytes, pos, maxLen); });
    auto toBytes = [](const std::string& text) {
        return text.empty() ? std::nullopt : std::optional(StringToBytes(text));
    };
    c.Static("StringToBytes", toBytes).Static("StringToBytes2", toBytes);
    MEMBERS(c, Static, Md5Sum);
    c.Static("ToInt32", &ToInt32);
    MEMBERS(c, Static, AddPvpPostfix);
    c.Static("IsEventMsgNull", [](EventParameter* msg) { return IsEventMsgNull(msg); });
    c.Static("IsNull", [](const engine::Value& value) { return IsNullInScripts(value); });

    MEMBERS(c, Static, DeepFindChild, FindComponentInParentDeepSearch, CleanUpChild, HideChild);
    c.Static("SetActiveEx", static_cast<void (*)(SceneObject*, bool)>(&T::SetActiveEx));
    c.Static("SetActiveEx", static_cast<void (*)(Node*, bool)>(&T::SetActiveEx));
    MEMBERS(c, Static, SetRenderActive, SetSubRenderActive, IsRenderActive, LocalPosZToZero, AddCanvasGroup,
            SetCanvasGroupState);
    // The overload with node names comes first: it also accepts nil for them, and then does nothing.
    c.Static("SetLayer", [](SceneObject* go, int layer, const std::vector<std::string>& nodes) {
        SetLayer(go, layer, {nodes.begin(), nodes.end()});
    });
    c.Static("SetLayer", static_cast<void (*)(SceneObject*, int)>(&T::SetLayer));
    MEMBERS(c, Static, SetlayerUI, IsUIActive, SetTag, SetTagActive);

    MEMBERS(c, Static, ServerPosToClient, ServerDirToClient, ServerValueToClient);
    c.Static("GetTerrainHeight", static_cast<float (*)(Vec2)>(&T::GetTerrainHeight));
    c.Static("GetTerrainHeight", static_cast<float (*)(Vec3)>(&T::GetTerrainHeight));

    MEMBERS(c, Static, ShowAssetLoadInfo, GetDefaultModelId, GetDefaultModelPath, CanCollectByNumLimit,
            GetDebugTraceback, GetLuaGameEventName, GetMateName);

    MEMBERS(c, Static, TemplateIsReady, SceneIsReady, GetTemplateUnfinishAssetBundles,
            GetSceneUnfinishAssetBundles, GetABReadyNum, TopDownloadAsset, ReqWebText);

    MEMBERS(c, Static, GetCollectID, RunToCollect, LoadStatus, SendLuaRequest, CheckGuiRaycastObjects);

    MEMBERS(c, Static, LoadModel, LoadWeapon_PVP, LoadWeapon, LoadWing_PVP, LoadWing, SetMainLayer,
            SetStatuMaterial, AddSubChild, AddSubChildEx, RemoveSubChildEx, TemplateLoader,
            ScreenPointToLocalPoint, SetFlyTextRootPos, SetFlyTextCurveParams, SetFlyTextCurveParamsOffest);
}

void VRN_sgUtils::Describe(Class<VRN_sgUtils>& c) {
    using U = VRN_sgUtils;
    c.Name("VRN_sgUtils");
    MEMBERS(c, Static, GetInstance, LoadTemplate, CreateTemplateAndAttachParent);
    c.Static("GetOrCreate", &U::GetOrCreate, {engine::Value()});
    c.Static("BytesToString", [](const Bytes& bytes) { return BytesToString(bytes); });
    c.Static("StringToVector3", [](const Bytes& coordinate) { return StringToVector3(coordinate); });
    MEMBERS(c, Static, RandomMatch);
}

void RegisterCoreTools(engine::Registry& registry) {
    registry.Add<CommonTools>();
    registry.Add<VRN_sgUtils>();
}
