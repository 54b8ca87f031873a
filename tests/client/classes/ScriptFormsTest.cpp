/*
 * Runs small Lua scripts against the engine's native classes and compares the text they return.
 * Native values therefore pass through the binding in both directions: as arguments, as filled
 * lists, as extra return values and as callbacks. Globals that one Lua call sets, such as
 * `material`, `it` or `heard`, are still there in later calls of the same test, so the order of
 * the calls matters. Where native code needs an object first, the C++ side makes it before the
 * script runs.
 */
#include "client/story/stage/XSInterfaceImpl.h"
#include "engine/rendering/renderers/SkinnedMeshRenderer.h"
#include "tests/client/PackageAssets.h"

namespace
{
/// Scripts call members in the form that the members have in the game's own scripts: with a dot or a colon, with lists
/// to be filled, with values that go both ways.
class ScriptFormsTest : public PackageAssetsTest
{
};
} // namespace

TEST_F(ScriptFormsTest, WhatIsCalledOnAnObjectTakesIt)
{
    // These are globals on purpose, since the next scripts use them. `add` makes a new object for
    // each call, so the components under test don't share one.
    Lua(R"(function add(class) return native.SceneObject(class.__name or 'it'):AddComponent(class) end
        material = native.Material(native.Shader.Find('Hidden/Lit'))
        it = native.SceneObject('it'))");
    // The method gives nothing back to look at. Its effect is read from the material that was
    // passed in, which shows that the script's object itself arrived and no copy of it.
    EXPECT_EQ(
        Lua(R"(add(native.AfterImageEffects):SetMaterialRenderingMode(material, native.RenderingMode.Fade)
        return material:GetFloat('_DstBlend'))"),
        "10.0");
    EXPECT_EQ(Lua("return native.AvatarControlClip():copyPath(it)"), "");
    // At the level `None` the object handed over is switched off, so the effect shows on `it` and
    // not on the component that was called.
    EXPECT_EQ(Lua(R"(
        add(native.ParticleQualityComponent):SetObjectQuality(native.QualityManager.QualityLevel.None, it)
        return tostring(it.activeSelf))"),
              "false");
    // `near` stays at the origin, 1 away from the point (1, 0, 0), while `far` at x = 9 is 8 away.
    // They go in as far, near and must come out the other way round. The result is a native list
    // and counts from 0, while the Lua table passed in counts from 1.
    EXPECT_EQ(
        Lua(R"(local near, far = native.SceneObject('near').transform, native.SceneObject('far').transform
        far.position = native.Vector3(9, 0, 0)
        local sorted = native.XStreamingLoader.instance:Streaming_SortRendererHandlesByPos({far, near},
            native.Vector3(1, 0, 0))
        return sorted[0].name .. sorted[1].name)"),
        "nearfar");
}

TEST_F(ScriptFormsTest, ListsAndValuesComeBackChanged)
{
    // The script finds this model by its name, so it has to exist before the script runs. Its
    // single material is what the body list is compared with.
    SceneObject* model = SceneObject::Make("model");
    model->AddComponent<SkinnedMeshRenderer>()->setSharedMaterials(
        {New<Material>(Shader::Find("Hidden/Lit"))});
    // Two materials go in and one comes out: the list is filled anew with what the model has, not
    // added to. The list for the face stays empty, hence "1" and "0".
    EXPECT_EQ(Lua(R"(local avatar = native.XStoryAvatarNew()
        local part = avatar:AddPart(4)
        part.assetPrefab = native.SceneObject.Find('model')
        part:LoadAsset()
        return #part:GetBodyMaterials({material, material}) .. #part:GetFaceMaterials({}))"),
              "10");
    // A value that goes both ways comes back as a further result, behind the method's own. With no
    // floor found the position returns as it was given, so z is still 3. `tostring` is needed
    // because Lua does not join booleans to strings.
    EXPECT_EQ(Lua(R"(local player = native.SceneObject('player'):AddComponent(native.TinyGame.TPlayerEntity)
        local found, up = player:CheckStayingFloor(native.Vector3(1, 2, 3))
        return tostring(found) .. up.z)"),
              "false3.0");
    // Reading an element must give the record itself. If it gave a copy, the 0.5 would be written
    // to that copy and the second read would not see it.
    EXPECT_EQ(Lua(R"(local look = native.SceneObject('look'):AddComponent(native.HeadLookController)
        look.nonAffectedJoints = {native.HeadLookController.NonAffectedJoints()}
        look.nonAffectedJoints[0].effect = 0.5
        return look.nonAffectedJoints[0].effect)"),
              "0.5");
}

TEST_F(ScriptFormsTest, RecordsStayPartOfTheirLists)
{
    // Each row names a component, a list in it and a field of the list's records. The value is 3
    // unless the row brings its own, for fields that take no number. Two reads of the same place
    // must give the same object, and the field must keep what was written. Failures are gathered
    // by name, so one run tells about all rows at once.
    EXPECT_EQ(Lua(R"(local lost = ''
        for _, case in ipairs{{'XAvatarHeadLook', 'segments', 'maxBendingAngle'},
                              {'XAvatarHeadLook', 'nonAffectedJoints', 'effect'},
                              {'XStreamingRendererHandle', 'materialIds', 'referenceIndex'},
                              {'XStreamSceneObject', 'infos', 'lightmapIndex'},
                              {'XSCreateStoryAvatar', 'avatarParts', 'isCopyMain', true},
                              {'XGUI::XListTreeView', 'templates', 'gap', native.Vector2(1, 2)},
                              {'CameraTrick', 'parameter', 'mblurMaxSize'}} do
            local name, list, field, value = table.unpack(case)
            local it = native.SceneObject('it'):AddComponent(name)
            it[list] = {{}} -- a table stands for a new record
            local record = it[list][0]
            record[field] = value or 3
            if it[list][0] ~= record or it[list][0][field] ~= (value or 3) then
                lost = lost .. name .. '.' .. list .. ' '
            end
        end
        return lost)"),
              "");
    // The map is fetched while it is still empty and the entry is added afterwards. That it is
    // seen proves that scripts hold the live map. The result is the action type 4, which is also
    // the key, followed by the count 1.
    EXPECT_EQ(Lua(R"(local player = native.SceneObject('player'):AddComponent(native.TinyGame.TPlayerEntity)
        local all = native.TinyGame.ExtraActionExtension.RegisterExtraActionMap(player)
        native.TinyGame.ExtraActionExtension.ExtraActionMapAdd(player, 4, 2)
        return all[4].actionType .. #all)"),
              "41");
}

TEST_F(ScriptFormsTest, EventsHaveNamesWithAndWithoutAnEntity)
{
    // Without a name the event is `TINYGAME_CS_CALL_LUA`, here 8. The name may come third, or
    // fourth when the place of the entity is filled, even with nil; both give 7 for `HELLO`. The
    // script provides the two tables that the native side looks events up in and sends them
    // through.
    Lua(R"(heard = ''
        EventDefine = {HELLO = 7, TINYGAME_CS_CALL_LUA = 8}
        Dispatcher = {dispatchEvent = function(id, data) heard = heard .. id .. data.eventParam .. ' ' end}
        local send = native.TinyGame.TBlockUtility.SendLuaEvent
        send(1, 'a') send(1, 'b', 'HELLO') send(1, 'c', nil, 'HELLO'))");
    EXPECT_EQ(Lua("return heard"), "8a 7b 7c ");
}

TEST_F(ScriptFormsTest, TheGameAsStoriesSeeItIsThereForScripts)
{
    EXPECT_EQ(Lua("return tostring(native.XSInterface.gameInterface)"), "nil");
    // Nothing is on offer, so the request for "lost.prefab" below must fail.
    Offer({});
    XSInterface::gameInterface = New<XSInterfaceImpl>();
    Lua(R"(game, heard = native.XSInterface.gameInterface, ''
        game:ChangeWeather(-1, -1)
        game:LoadAsset('lost.prefab', function(asset) heard = 'loaded ' .. tostring(asset) end))");
    // The answer to a request may take some frames. A failed one still calls back, with nil, so
    // that a script waiting for it goes on.
    StepUntil([&] { return Lua("return heard") != ""; });
    TakeLog("There is no asset \"lost.prefab\"");
    // Blue is one of the full bytes of the number, 255 of 255, and so 1.0.
    EXPECT_EQ(Lua("return heard .. game:GetUintToColor(0xFF0000FF).b"), "loaded nil1.0");
}
