/*
 * Helpers without state of their own, apart from two settable names, that the row, the blocks and
 * the entities share. One group finds the marks of a block and joins two blocks at them, another
 * collects objects by layer, and a third tests places against the view of the level's camera. The
 * last group packs an event into a Lua table and raises it for the scripts. Each copes with a
 * missing camera, mark or script state by giving a plain negative or empty answer.
 */
#include "client/minigame/TBlockUtility.h"

#include "client/minigame/TBlockRoot.h"
#include "client/scripts/ScriptEvents.h"
#include "engine/objects/Layers.h"
#include "engine/objects/Register.h"

using namespace TinyGame;

REGISTER(TBlockUtility)
{
    using Utility = TBlockUtility;
    c.Static<&Utility::floorLayerName>("floorLayerName");
    c.Static<&Utility::luaModuleName>("luaModuleName");
    c.Property<[] { return Utility::FloorLayer(); }>("FloorLayer");
    c.Operation<&Utility::Block_GetHeap>("Block_GetHeap");
    c.Operation<&Utility::Block_GetTail>("Block_GetTail");
    c.Operation<&Utility::Block_Connect>("Block_Connect", {true});
    c.Operation<&Utility::SetupBlock>("SetupBlock");
    c.Operation<&Utility::GetGameObjectInLayer>("GetGameObjectInLayer");
    c.Operation<&Utility::GetFloor>("GetFloor");
    c.Operation<&Utility::InSightHorizontal>("InSightHorizontal", {0.0});
    c.Operation<&Utility::InSightLeft>("InSightLeft", {0.0});
    c.Operation<&Utility::InSightRight>("InSightRight", {0.0});
    c.Operation<&Utility::InSightVertical>("InSightVertical", {0.0});
    c.Operation<&Utility::InSightBottom>("InSightBottom", {0.0});
    c.Operation<&Utility::InSightTop>("InSightTop", {0.0});
    c.Operation<&Utility::InSight>("InSight");
    c.Operation<&Utility::GetTable>("GetTable");
    c.Operation<&Utility::SetupLuaEventParam>("SetupLuaEventParam", {nullptr});
    c.Operation<Overload<const LuaTable&, const std::string&>(&Utility::SendLuaEvent)>(
        "SendLuaEvent", {nullptr, Utility::c_event});
    c.Operation<Overload<std::int32_t, const std::string&, TEntity*, const std::string&>(
        &Utility::SendLuaEvent)>("SendLuaEvent", {nullptr, Utility::c_event});
    // Lets scripts give the event name as third argument, without a placeholder for the entity.
    c.Operation<[](std::int32_t eventType, const std::string& eventParam, const std::string& eventName)
                { Utility::SendLuaEvent(eventType, eventParam, nullptr, eventName); }>("SendLuaEvent");
}

std::int32_t TBlockUtility::FloorLayer()
{
    const int layer = Layers::Find(floorLayerName);
    // An unknown layer name gives an empty mask, so a ray cast with it is asked to meet no layer.
    return layer < 0 ? 0 : Layers::Bit(layer);
}

Transform* TBlockUtility::Block_GetHeap(const Transform* block)
{
    return block ? block->Find("Heap") : nullptr;
}

Transform* TBlockUtility::Block_GetTail(const Transform* block)
{
    return block ? block->Find("Tail") : nullptr;
}

void TBlockUtility::Block_Connect(Transform& block1, Transform& block2, bool setAsLastSibling)
{
    if (setAsLastSibling)
        block2.SetAsLastSibling();
    const Transform* tail = Block_GetTail(&block1);
    const Transform* heap = Block_GetHeap(&block2);
    // The second block's origin goes where its heap meets the tail: with the tail at x 30 and the
    // heap at local x -5, the block lands at 35 and its heap at 30. This holds for blocks that are
    // neither turned nor scaled, as the local offset is used as it is. Without a tail the block
    // stays where it was.
    if (tail)
        block2.setPosition(tail->position() - (heap ? heap->localPosition() : c_zero));
}

TBlock* TBlockUtility::SetupBlock(SceneObject* blockGobj, TBlockRoot* root)
{
    auto* block = blockGobj ? blockGobj->GetComponent<TBlock>() : nullptr;
    // An object without a block gives null and is left untouched, which lets the row use this as a
    // filter when it adopts its children.
    if (block)
        block->blockRoot = root;
    return block;
}

static void Collect(const Transform& from, std::int32_t layer, std::vector<Ref<SceneObject>>& found)
{
    // Going down before adding the object itself puts children ahead of their parents in the
    // result.
    for (const Transform* child : from.children())
        Collect(*child, layer, found);
    if (from.sceneObject()->layer() == layer)
        found.emplace_back(from.sceneObject());
}

std::vector<Ref<SceneObject>> TBlockUtility::GetGameObjectInLayer(const Transform& trans, std::int32_t layer)
{
    std::vector<Ref<SceneObject>> found;
    Collect(trans, layer, found);
    return found;
}

std::vector<Ref<SceneObject>> TBlockUtility::GetFloor(const Transform& block)
{
    // Passes the number of the layer, which is compared for equality, and not the mask that
    // FloorLayer returns.
    return GetGameObjectInLayer(block, Layers::Find(floorLayerName));
}

/// Position in the view of the level's camera, 0 to 1; null without a camera.
static std::optional<Vector3> InView(Vector3 position)
{
    const TinyGameManager* manager = TinyGameManager::instance;
    const Camera* camera = manager ? manager->Camera() : nullptr;
    return camera ? std::optional(camera->WorldToViewportPoint(position)) : std::nullopt;
}

bool TBlockUtility::InSightHorizontal(Vector3 position, float offset)
{
    const auto at = InView(position);
    // An offset of 0.1 accepts places from -0.1 to 1.1. Without a camera nothing is in sight, here
    // and in the tests below.
    return at && at->x + offset >= 0 && at->x - offset <= 1;
}

bool TBlockUtility::InSightLeft(Vector3 position, float offset)
{
    const auto at = InView(position);
    // Only the left border counts: a place far beyond the right one passes as well. The other
    // tests for one side work alike, so a caller can tell which border was crossed.
    return at && at->x + offset >= 0;
}

bool TBlockUtility::InSightRight(Vector3 position, float offset)
{
    const auto at = InView(position);
    return at && at->x - offset <= 1;
}

bool TBlockUtility::InSightVertical(Vector3 position, float offset)
{
    const auto at = InView(position);
    return at && at->y + offset >= 0 && at->y - offset <= 1;
}

bool TBlockUtility::InSightBottom(Vector3 position, float offset)
{
    const auto at = InView(position);
    return at && at->y + offset >= 0;
}

bool TBlockUtility::InSightTop(Vector3 position, float offset)
{
    const auto at = InView(position);
    return at && at->y - offset <= 1;
}

bool TBlockUtility::InSight(Vector3 position)
{
    return InSightHorizontal(position) && InSightVertical(position);
}

bool TBlockUtility::GetTable(LuaTable& table)
{
    // The table passed in is replaced in both cases, so nothing it held before survives the call.
    table = LuaState::isOpen() ? LuaTable::New() : LuaTable();
    return LuaState::isOpen();
}

LuaTable TBlockUtility::SetupLuaEventParam(std::int32_t eventType, const std::string& eventParam,
                                           TEntity* entity)
{
    LuaTable table;
    if (!GetTable(table))
        return table;
    table.Set("eventType", eventType);
    table.Set("eventParam", eventParam);
    // The key is left out when there is no entity, so a script must expect it to be missing.
    if (entity)
        table.Set("entity", Ref<TEntity>(entity));
    return table;
}

void TBlockUtility::SendLuaEvent(const LuaTable& luaTable, const std::string& eventName)
{
    ScriptEvents::Raise(eventName, luaModuleName, luaTable);
}

void TBlockUtility::SendLuaEvent(std::int32_t eventType, const std::string& eventParam, TEntity* entity,
                                 const std::string& eventName)
{
    // The event is raised even while there are no scripts, then with the blank table from
    // GetTable.
    SendLuaEvent(SetupLuaEventParam(eventType, eventParam, entity), eventName);
}
