#pragma once
#include <cstdint>
#include <functional>
#include <optional>
#include <set>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/objects/object.h"
#include "engine/objects/routine.h"
#include "engine/services/files.h"

class CEntity;
class EventParameter;
class FlyTextCurve;
class LuaTable;
class StatusObject;
namespace engine {
class Camera;
class Canvas;
class CanvasGroup;
class Graphic;
class RectNode;
}  // namespace engine

// What many parts of the client and the scripts share. The bodies stand in the folder of what they handle; each
// group names its file.
class CommonTools {
public:
    using SceneObject = engine::SceneObject;
    using Node = engine::Node;
    using Vec2 = engine::Vec2;
    using Vec3 = engine::Vec3;

    // ---- Texts and bytes (common_tools_text.cpp); any thread.

    // Shipped texts and scripts are stored with each byte changed by a key. This is a step of the file format, no
    // protection. The keys come from the host application's configuration, where it names others.
    static inline int luaKey = 0x5A;
    static inline int codeKey = 0x3C;
    static inline bool textEncode = true;
    static void ReadKeys();
    // Changes the bytes in place; twice gives the input back.
    template <class T>
    static T& TextDecode(T& data) {
        if (textEncode)
            for (auto& byte : data) byte = static_cast<std::remove_reference_t<decltype(byte)>>(byte ^ luaKey);
        return data;
    }

    // Texts in byte fields end at the first 0. Bytes that aren't UTF-8 read as U+FFFD.
    static std::string Utf8ToString(std::span<const std::uint8_t> bytes);  // zeros too
    static std::string BytesToString(std::span<const std::uint8_t> bytes);
    // A field of fixed width: without its closing 0 it reads as the empty text.
    static std::string BytesToString2(std::span<const std::uint8_t> bytes, int pos, int maxLen);
    static engine::Bytes StringToBytes(std::string_view srcStr) { return {srcStr.begin(), srcStr.end()}; }
    static std::string Md5Sum(const std::string& data);
    static std::string AddPvpPostfix(const std::string& path);  // the variant for fights between players
    static bool IsEventMsgNull(const EventParameter* msg);

    // ---- The scene tree (common_tools_scene.cpp). A missing node or object is passed over.

    template <class T>
    static T* FindComponent(const Node* transform, std::string_view name) {
        Node* child = transform ? transform->Child(name) : nullptr;
        return child ? child->Get<T>() : nullptr;
    }
    template <class T>
    static T* FindComponentDeepSearch(const Node* transform, std::string_view name) {  // active ones only
        if (transform)
            for (const auto& component : transform->Owner()->AllBelow<T>())
                if (component->object()->name == name) return component.Get();
        return nullptr;
    }
    template <class T>
    static T* GetARequiredComponent(SceneObject* obj) {
        return obj ? obj->GetOrAdd<T>() : nullptr;
    }
    static Node* DeepFindChild(const Node* transform, std::string_view name) {
        return transform ? transform->DeepFindChild(name) : nullptr;
    }
    static Node* FindComponentInParentDeepSearch(const Node* transform, std::string_view name) {
        return transform ? transform->FindAbove(name) : nullptr;
    }
    static void CleanUpChild(Node* parent);
    static void HideChild(Node* parent);

    static void SetActiveEx(SceneObject* go, bool flag);
    // Hidden by scale or by depth, the object itself stays active.
    static void SetActiveEx(Node* tf, bool active);
    static void SetRenderActive(Node* tran, bool flag);
    static void SetSubRenderActive(Node* tran, bool flag);
    static bool IsRenderActive(const Node* tran);
    static void LocalPosZToZero(Node* tf);
    static engine::CanvasGroup* AddCanvasGroup(SceneObject* go);
    static engine::CanvasGroup* SetCanvasGroupState(SceneObject* go, bool isVisible, bool isClick);

    static void SetLayer(SceneObject* go, int layer);  // with all below
    // Only the named nodes, and effects ("Effect_…") go to the layer of effects.
    static void SetLayer(SceneObject* go, int layer, const std::set<std::string>& nodes);
    static void SetlayerUI(SceneObject* go, bool v);
    static bool IsUIActive(const Node* tran);
    static void SetTag(SceneObject* go, const std::string& tag);
    static void SetTagActive(SceneObject* go, const std::string& tag, bool bActive);
    static void MoveFromTo(Node* tran, Vec3 from, Vec3 to, float time);

    // ---- Server units: lengths in thousandths, directions in thousandths of a radian.

    static constexpr float scaleRatio = 0.001f;
    static Vec3 ServerPosToClient(int posX, int posY) {
        return {float(posX) * scaleRatio, 0, float(posY) * scaleRatio};
    }
    static Vec3 ServerDirToClient(int dir) { return {0, float(dir) * scaleRatio * 57.29578f, 0}; }  // Euler angles
    static float ServerValueToClient(float value) { return scaleRatio * value; }
    static float GetTerrainHeight(Vec2 xzPosition);  // 0 where no ground lies
    static float GetTerrainHeight(Vec3 position) { return GetTerrainHeight(Vec2{position.x, position.z}); }

    // ---- What the scripts decide (common_tools_script.cpp); 0, false or empty until they define it.

    static void ShowAssetLoadInfo(const std::string& res, bool isScene);
    // The model shown while an actor's own isn't there. Kinds: 1 player, 2 magic key, 3 pet, 4 monster, 5 NPC,
    // 6 collection, 7 escort cart, 8 patrol, 9 weapon, 10 wing, 11 mount.
    static int GetDefaultModelId(int actorType, int iParam);
    static std::optional<std::string> GetDefaultModelPath(int actorType);
    static bool CanCollectByNumLimit(std::int64_t collectionServerId);
    static std::optional<std::string> GetDebugTraceback();
    static std::optional<std::string> GetLuaGameEventName(int eventId);
    static std::optional<std::string> GetMateName();

    // ---- Packages and downloads (assets/common_tools_packages.cpp)

    static bool TemplateIsReady(const std::string& resPath);
    static std::vector<std::string> GetTemplateUnfinishAssetBundles(const std::string& resPath);
    static bool SceneIsReady(const std::string& resPath);
    static std::vector<std::string> GetSceneUnfinishAssetBundles(const std::string& resPath);
    static int GetABReadyNum(const std::vector<std::string>& abNames);
    static void TopDownloadAsset(const std::vector<std::string>& abNames);
    using WebTextCallback = engine::Delegate<void(std::optional<std::string> text)>;  // none when it failed
    static void ReqWebText(const std::string& url, const WebTextCallback& callback);

    // ---- Actions of the game (world/common_tools_actions.cpp)

    static std::vector<std::int64_t> GetCollectID();
    static bool RunToCollect(std::int64_t serverId);
    static StatusObject* LoadStatus(int configId);
    static void SendLuaRequest(int cmd, const LuaTable& table);
    static bool CheckGuiRaycastObjects();  // is the finger or pointer over the interface?

    // ---- Models (world/common_tools_models.cpp)

    // A dressed character. Weapon and wing come by item ids, the body by its model id; null when it is missing.
    static SceneObject* LoadModel(int id, Node* parent, float scale, int fashionWeapon, int shenbing, int weapon,
                                  int job, int wing, int rank);
    static void LoadWeapon_PVP(SceneObject* go, int fashionWeapon, int shenbing, int weapon, int job);
    static void LoadWeapon(SceneObject* go, int fashionWeapon, int shenbing, int weapon, int job);
    static void LoadWing_PVP(SceneObject* go, int wing, float nScale);
    static void LoadWing(SceneObject* go, int wing);
    static void SetMainLayer(SceneObject* go, int modelID);
    static void SetStatuMaterial(SceneObject* go, int rank);

    // ---- Templates of the interface, and the interface over the scene (ui/common_tools_ui.cpp)

    static SceneObject* AddSubChild(Node* parent, const std::string& path);
    static SceneObject* AddSubChildEx(Node* parent, const std::string& path);  // from the pool
    static void RemoveSubChildEx(SceneObject* go);                             // back to the pool
    // With an order above 0 its parts are drawn from there on, all alike or with their gaps kept.
    static SceneObject* TemplateLoader(const std::string& path, SceneObject* parentGo, int order, bool orderSame);

    // Puts the element over a point of the actor. True when the actor stands left of the main player.
    static bool SetFlyTextRootPos(const FlyTextCurve* curve, SceneObject* owner, const std::string& bindName,
                                  Node* root);
    static void SetBindPosition(Node* root, Node* owner, const std::string& bindName);
    static void ConvertToUICoords(const Node* sceneTarget, Node* uiTarget, engine::Camera* sceneCamera,
                                  engine::Camera* uiCamera);
    static void SetAnchoredPosition3D(engine::RectNode* rt, float x, float y, float z);
    // The point of the rectangle that lies under the pixel; (0, 0) when there is none.
    static Vec2 ScreenPointToLocalPoint(engine::RectNode* rt, Vec2 screenPoint, engine::Canvas* canvas);
    // One moment of a flying text: place, size and transparency.
    static void SetFlyTextCurveParams(const FlyTextCurve& curve, float runTime, Node* tran,
                                      engine::Graphic* graphic);
    static void SetFlyTextCurveParamsOffest(const FlyTextCurve& curve, float runTime, bool inverse, float offestX,
                                            float offestY, Node* tran, engine::Graphic* graphic);

    static void Describe(engine::Class<CommonTools>& c);

private:
    static SceneObject* PutBelow(SceneObject* child, Node* parent);
};
