/*
 * Builds things of the game the way scripts do and hands them to C++ tests. Each entry is Lua in
 * two halves around a `wait()`: `Make` runs the first, lets frames pass so that assets can load,
 * and then runs the second, which fills the Lua global `things`. `Things` turns that table into
 * strong references. The fixture only adds its assets to `files`; a test built on it has to pass
 * them to `Offer` before it calls `Make`.
 */
#pragma once

#include "tests/client/fight/FightFixture.h"

/// Things in use as scripts use them.
struct InUse
{
    const char* name;
    // Must contain `wait()` exactly once, because `Make` cuts the text there.
    const char* make; ///< fills `things`, the first being the one that is given back
    // Lua that ends the first thing or makes its owner let go of it. It leans on `things`, or on
    // globals that `make` left behind, such as `loader`, `style` and `group`.
    const char* end;
};
// Entries that need a lasting owner keep it in a global and make it only if it is not there yet,
// so they can run again in the same Lua state. The owner of a fight's numbers creates one before
// the wait merely to get its template loaded; the number that counts is made afterwards.
constexpr InUse c_inUse[] = {
    {"fighter", R"(
        local e = native.VIrad.Scene.GameEntity('fighter')
        e:InitByLua('fighter', 2, '2_7')
        e:Live()
        e.avatarAgent:LoadPartAsyncLua(1, 'hero_tpose.prefab', 'sword.prefab', -1, '')
        wait()
        things = {e, e.moveAgent, e.motionAgent, e.avatarAgent, e.avatarAgent:GetPart(1),
                  e.avatarAgent:GetPart(1).transformSkeleton, e.effectAgent})",
     "things[1]:CSClean()"},
    {"entity", R"(
        local M = native.RirUdero.GMEntityManager
        M.pauseCreate = false
        local e = M.CreateEntity(2)
        e:WaitCreate()
        e:Skin_SetAvatarPart(0, 'hero_tpose.prefab', 'a_body_skin.prefab', nil, nil, nil, nil, nil, 3, nil, true)
        e:Skin_SetAvatarPart(4, 'sword.prefab', nil, nil, nil, nil, nil, nil, 0, 'Hand', true)
        wait()
        local body, weapon = e.mainAvatar:GetPart(0), e.mainAvatar:GetPart(4)
        things = {e, e.gameObject, e.mainAvatar, body, body.transform, body.bodySkinnedMeshRenderer, weapon, weapon.transform})",
     "native.RirUdero.GMEntityManager.DeleteEntity(things[1].entityId)"},
    {"viewer", R"(
        local viewer = native.XGUI.XGUIAvatar.Get()
        viewer.sceneAssetName = 'stage.prefab'
        wait()
        things = {viewer, viewer.uiCamera, viewer.SceneGameObject})",
     "native.XGUI.XGUIAvatar.Release(things[1])"},
    {"effect", R"(
        local effect = native.RirUdero.PEffectManager.PlayEffect('spark.prefab', -1)
        wait()
        things = {effect})",
     "native.RirUdero.PEffectManager.DeleteEffect(things[1].effectId)"},
    {"loader", R"(
        loader = loader or native.SceneObject('loader'):AddComponent(native.PrefabLoader)
        loader.isPool = true
        loader.assetName = 'spark.prefab'
        wait()
        local light = loader.loadGameObject.transform:GetChild(0)
        things = {loader.loadGameObject, light, light:GetComponent('ParticleSystem'), light:GetComponent('ParticleRenderer')})",
     "loader.assetName = ''"},
    {"number in a fight", R"(
        if not style then
            style = native.SceneObject('screen'):AddComponent('Canvas').sceneObject:AddComponent('Ft_HUDText')
            style.fontPrefabName = 'number.prefab'
            style:Create('its template loads', style.transform)
        end
        wait()
        style:Create('-5', style.transform)
        things = {style.transform:GetChild(0):GetComponent('XGUI::XTextMesh'), style.transform:GetChild(0)})",
     "style:Hide() style:Show()"},
    {"number in the world", R"(
        if not group then
            local screen = native.SceneObject('screen'):AddComponent('Canvas').sceneObject
            local root = screen:AddComponent(native.RirUdero.HUDFloatRoot)
            root.defaultSource = native.SceneObject('number')
            root.defaultSource:AddComponent('XGUI::XTextMesh')
            root.actives = native.SceneObject('numbers', screen.transform):AddComponent('RectTransform')
            group = screen:AddComponent('HUDTextGroup')
            group.fadeSpeed, group.fadeDelayTime = 100, 1
        end
        wait()
        group:Create('-5', group.transform, 1, 0, 0)
        local number = group.hudFloatRoot.actives:GetChild(0)
        things = {number:GetComponent('XGUI::XTextMesh'), number})",
     "group:XUpdate(10, native.Clock.time + 10)"},
};

/// A fight in which any of them can be made.
class InUseTest : public FightTest
{
protected:
    void SetUp() override
    {
        FightTest::SetUp();
        files.push_back(
            {"stage.prefab",
             R"({"components": [{"type": "BoundsObject", "fields": {"bounds": {"extents": [1, 1.5, 1]}}}],
                "children": [{"name": "Camera", "position": [0, 1, -3], "components": [{"type": "Camera"}]},
                             {"name": "Avatar", "position": [0, 0, 1]}]})"});
        // The loader's entry takes child 0 and both of its components, so the order and the types
        // here have to stay as they are.
        files.push_back({"spark.prefab", R"({"children": [{"name": "light", "components": [
            {"type": "ParticleSystem"}, {"type": "ParticleRenderer"}]}]})"});
        files.push_back({"number.prefab", R"({"rect": {}, "components": [{"type": "XGUI::XTextMesh"}]})"});
        files.push_back(
            {"moves.controller", R"({"layers": [{"name": "Base", "states": [{"name": "stand"}]}]})"});
        // It names the controller above as its base, so the two have to be offered together.
        files.push_back({"moves.overrideController", R"({"base": {"asset": "moves.controller"}})"});
    }
    void Make(const InUse& kind)
    {
        const std::string source = kind.make;
        const std::size_t wait = source.find("wait()");
        // The second half becomes a function inside the first, so locals declared before the wait
        // are still visible after it. The 6 is the length of `wait()`.
        Lua("made = function() " + source.substr(0, wait) + " return function() " + source.substr(wait + 6) +
            " end end finish = made()");
        Steps(20);
        // `things`, `made` and `finish` stay set as globals and keep what was made alive until a
        // test clears them.
        Lua("finish()");
    }
    /// What the scripts' `things` hold.
    static std::vector<Ref<Counted>> Things()
    {
        const auto table = LuaState::Get<LuaTable>("things");
        std::vector<Ref<Counted>> things;
        // Lua counts from 1, so the thing that is given back lands at index 0 of the vector.
        for (int i = 1; i <= table.length(); ++i)
            things.push_back(table.Get<Ref<Counted>>(i));
        return things;
    }
};
