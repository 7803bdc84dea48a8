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

// Functions that many parts of the client and the scripts use. Each group below names the file that defines it, in
// the folder of its topic.
class CommonTools {
public:
    using SceneObject = engine::SceneObject;
    using Node = engine::Node;
    using Vec2 = engine::Vec2;
    using Vec3 = engine::Vec3;

    // ---- Texts and bytes (common_tools_text.cpp). All but `ReadKeys` are safe on any thread.

    // In shipped texts and scripts, each byte is XORed with a key. This is part of the file format and protects
    // nothing. The configuration of the host application can replace the default keys.
    static inline int luaKey = 0x5A;
    static inline int codeKey = 0x3C;
    static inline bool textEncode = true;
    static void ReadKeys();
    // Encodes or decodes the bytes in place. A second call restores the input.
    template <class T>
    static T& TextDecode(T& data) {
        if (textEncode)
            for (auto& byte : data) byte = static_cast<std::remove_reference_t<decltype(byte)>>(byte ^ luaKey);
        return data;
    }

    // Texts in byte fields end at the first 0. Invalid UTF-8 becomes U+FFFD.
    static std::string Utf8ToString(std::span<const std::uint8_t> bytes);  // converts all bytes, zeros included
    static std::string BytesToString(std::span<const std::uint8_t> bytes);
    // Reads the text from `pos` to the next 0. Returns "" when there is no 0 within `maxLen` bytes.
    static std::string BytesToString2(std::span<const std::uint8_t> bytes, int pos, int maxLen);
    static engine::Bytes StringToBytes(std::string_view srcStr) { return {srcStr.begin(), srcStr.end()}; }
    static std::string Md5Sum(const std::string& data);
    // Returns the model for fights between players: "model_01" becomes "model_pvp_01".
    static std::string AddPvpPostfix(const std::string& path);
    static bool IsEventMsgNull(const EventParameter* msg);

    // ---- The scene tree (common_tools_scene.cpp). Null nodes and objects are ignored.

    template <class T>
    static T* FindComponent(const Node* transform, std::string_view name) {
        Node* child = transform ? transform->Child(name) : nullptr;
        return child ? child->Get<T>() : nullptr;
    }
    template <class T>
    static T* FindComponentDeepSearch(const Node* transform, std::string_view name) {  // in active objects only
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
    // These hide a node by its scale or depth; its object stays active.
    static void SetActiveEx(Node* tf, bool active);
    static void SetRenderActive(Node* tran, bool flag);
    static void SetSubRenderActive(Node* tran, bool flag);
    static bool IsRenderActive(const Node* tran);
    static void LocalPosZToZero(Node* tf);
    static engine::CanvasGroup* AddCanvasGroup(SceneObject* go);
    static engine::CanvasGroup* SetCanvasGroupState(SceneObject* go, bool isVisible, bool isClick);

    static void SetLayer(SceneObject* go, int layer);  // also changes all objects below it
    // Changes only the objects that `nodes` names. In addition, all objects with "Effect_" in their name move to
    // the layer "effect". Does nothing when `nodes` is empty.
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
    static Vec3 ServerDirToClient(int dir) { return {0, float(dir) * scaleRatio * 57.29578f, 0}; }  // in degrees
    static float ServerValueToClient(float value) { return scaleRatio * value; }
    static std::optional<float> FindGround(Vec3 position);  // the height of the ground there, if there is any
    static float GetTerrainHeight(Vec2 xzPosition) {        // 0 where there is no ground
        return FindGround({xzPosition.x, 0, xzPosition.y}).value_or(0);
    }
    static float GetTerrainHeight(Vec3 position) { return GetTerrainHeight(Vec2{position.x, position.z}); }

    // ---- Script functions (common_tools_script.cpp). The result is 0, false or empty while the scripts don't
    // define the function.

    static void ShowAssetLoadInfo(const std::string& res, bool isScene);
    // The model shown while an actor's own model isn't downloaded. `actorType`: 1 player, 2 magic key, 3 pet, 4
    // monster, 5 NPC, 6 collection, 7 escort cart, 8 patrol, 9 weapon, 10 wing, 11 mount.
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
    // `text` is nullopt when the request has failed.
    using WebTextCallback = engine::Delegate<void(std::optional<std::string> text)>;
    static void ReqWebText(const std::string& url, const WebTextCallback& callback);

    // ---- Actions of the game (world/common_tools_actions.cpp)

    static std::vector<std::int64_t> GetCollectID();
    static bool RunToCollect(std::int64_t serverId);
    static StatusObject* LoadStatus(int configId);
    static void SendLuaRequest(int cmd, const LuaTable& table);
    static bool CheckGuiRaycastObjects();  // true while the finger or pointer is over the interface

    // ---- Models (world/common_tools_models.cpp)

    // Creates a character with weapon and wing. `id` is the row of its body in the model table. `weapon` is the id
    // of an item, `wing` that of a wing or wing skin. Returns null when the body's model is missing.
    static SceneObject* LoadModel(int id, Node* parent, float scale, int fashionWeapon, int shenbing, int weapon,
                                  int job, int wing, int rank);
    static void LoadWeapon_PVP(SceneObject* go, int fashionWeapon, int shenbing, int weapon, int job);
    static void LoadWeapon(SceneObject* go, int fashionWeapon, int shenbing, int weapon, int job);
    static void LoadWing_PVP(SceneObject* go, int wing, float nScale);
    static void LoadWing(SceneObject* go, int wing);
    static void SetMainLayer(SceneObject* go, int modelID);
    static void SetStatuMaterial(SceneObject* go, int rank);

    // ---- Templates of the interface, and elements over the scene (ui/common_tools_ui.cpp)

    static SceneObject* AddSubChild(Node* parent, const std::string& path);
    static SceneObject* AddSubChildEx(Node* parent, const std::string& path);  // takes the object from its pool
    static void RemoveSubChildEx(SceneObject* go);                             // returns the object to its pool
    // Creates a copy of a template below `parentGo`. An `order` above 0 sets the drawing order of its parts: the
    // same one for all, or, without `orderSame`, `order` for the lowest part while the others keep their distance
    // to it.
    static SceneObject* TemplateLoader(const std::string& path, SceneObject* parentGo, int order, bool orderSame);

    // Moves the element over a point of the actor. Returns true when the actor is left of the local player.
    static bool SetFlyTextRootPos(const FlyTextCurve* curve, SceneObject* owner, const std::string& bindName,
                                  Node* root);
    static void SetBindPosition(Node* root, Node* owner, const std::string& bindName);
    static void ConvertToUICoords(const Node* sceneTarget, Node* uiTarget, engine::Camera* sceneCamera,
                                  engine::Camera* uiCamera);
    static void SetAnchoredPosition3D(engine::RectNode* rt, float x, float y, float z);
    // Converts a pixel of the screen to a point of the rectangle. Returns (0, 0) when that fails.
    static Vec2 ScreenPointToLocalPoint(engine::RectNode* rt, Vec2 screenPoint, engine::Canvas* canvas);
    // Gives a flying text the position, size and transparency that its curve has at the time `runTime`.
    static void SetFlyTextCurveParams(const FlyTextCurve& curve, float runTime, Node* tran,
                                      engine::Graphic* graphic);
    static void SetFlyTextCurveParamsOffest(const FlyTextCurve& curve, float runTime, bool inverse, float offestX,
                                            float offestY, Node* tran, engine::Graphic* graphic);

    static void Describe(engine::Class<CommonTools>& c);

private:
    static SceneObject* PutBelow(SceneObject* child, Node* parent);
};
