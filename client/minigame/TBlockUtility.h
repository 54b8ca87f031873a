#pragma once

#include "engine/lua/LuaState.h"
#include "engine/objects/SceneObject.h"
#include "engine/objects/State.h"

namespace TinyGame
{
class TBlock;
class TBlockRoot;
class TEntity;

/// Helpers for blocks, entities and the player.
struct TBlockUtility
{
    REGISTERED_VALUE(TBlockUtility)

    static inline State<std::string> floorLayerName{"Floor"};
    static inline State<std::string> luaModuleName{"TinyGameModule"};

    /// A mask with the floors' layer alone.
    static std::int32_t FloorLayer();

    static Transform* Block_GetHeap(const Transform* block);
    static Transform* Block_GetTail(const Transform* block);
    /// Puts the second one's heap on the first one's tail.
    static void Block_Connect(Transform& block1, Transform& block2, bool setAsLastSibling = true);
    static TBlock* SetupBlock(SceneObject* blockGobj, TBlockRoot* root);
    /// Each after all that is below it.
    static std::vector<Ref<SceneObject>> GetGameObjectInLayer(const Transform& trans, std::int32_t layer);
    static std::vector<Ref<SceneObject>> GetFloor(const Transform& block);

    // Whether the level's camera has the place in view; the offset widens the view, in shares of it.
    static bool InSightHorizontal(Vector3 position, float offset = 0);
    static bool InSightLeft(Vector3 position, float offset = 0);
    static bool InSightRight(Vector3 position, float offset = 0);
    static bool InSightVertical(Vector3 position, float offset = 0);
    static bool InSightBottom(Vector3 position, float offset = 0);
    static bool InSightTop(Vector3 position, float offset = 0);
    static bool InSight(Vector3 position);

    /// False, and no table, while there are no scripts.
    static bool GetTable(LuaTable& table);
    static LuaTable SetupLuaEventParam(std::int32_t eventType, const std::string& eventParam,
                                       TEntity* entity = nullptr);
    static void SendLuaEvent(const LuaTable& luaTable = {}, const std::string& eventName = c_event);
    static void SendLuaEvent(std::int32_t eventType, const std::string& eventParam, TEntity* entity = nullptr,
                             const std::string& eventName = c_event);

    static constexpr const char* c_event = "TINYGAME_CS_CALL_LUA";
};

} // namespace TinyGame
