/*
 * Shows three kinds of avatar viewer in one picture, sixty times over, and strikes them with odd
 * calls from Lua. The chunk defines show, which builds the viewers of a round, and arm, which
 * names them as targets; both work on the globals one, many and node, so show must run before arm.
 * C++ then alternates strikes with steps and looks through the two static viewer lists after each
 * step. A round ends by releasing the viewers, destroying the picture and emptying the log before
 * the next seed.
 */
#include "tests/client/Absurd.h"
#include "tests/client/avatar/viewers/ViewersFixture.h"

/// Scripts dress and show characters with all sorts of values: none may end the program, or take a viewer from its stage.
using AbsurdAvatarTest = ViewersTest;

TEST_F(AbsurdAvatarTest, ViewersSurviveIt)
{
    files.push_back({"spark.prefab", R"({"children": [{"name": "Hand_boneeff"}]})"});
    Offer(files);
    LoadShaders();
    Absurd::Learn();
    // The callbacks look up one, many and node when they are called, so a listener left over from
    // an earlier round acts on the viewers of the present one. Several of them release or clear a
    // viewer that may be calling them at that moment. The function info is local to the chunk and
    // lives on inside show, arm and the callbacks.
    Lua(R"(
        for _, text in ipairs({"stage_a.prefab", "stage_b.prefab", "a_body_skin.prefab", "moves.overrideController",
            "role|bow|stand", "stand", "Camera"}) do
            table.insert(texts, text)
        end
        X, A = native.XGUI, native.RirUdero.XAvatar
        local function info(type, model)
            local info = X.XGUIAvatar.AvatarPartInfo()
            info.partType, info.sklAssetName, info.meshAssetName = type, model, 'a_body_skin.prefab'
            info.attachBoneName, info.animatorController = any({'Hand', ''}), 'moves.overrideController'
            info.isStaticUI = math.random(2) == 1
            return info
        end
        callbacks = {function() end, function() error('careless') end, function() X.XGUIAvatar.Release(one) end,
            function() X.XGUIMultiAvatar.Release(many) end, function() many:ReleaseAllAvatar() end,
            function() one:ClearAvatar() end, function() node:ClearAvatar() end, function() node.xAvatar:Clear() end,
            function() one.sceneAssetName = any(texts) end, function() one:SetAvatarInfo(info(0, any(texts))) end,
            function() native.Object.Destroy(node.gameObject) end}
        function show(seed, image)
            begin(seed)
            one, many = X.XGUIAvatar.Get(), X.XGUIMultiAvatar.Get()
            local object = native.SceneObject('node')
            object.transform:SetParent(image.transform, false)
            object:AddComponent(X.XGUINodeAvatar)
            node = X.XGUINodeAvatar.Get(object)
            one.sceneAssetName, many.sceneAssetName = 'stage_a.prefab', 'stage_b.prefab'
            one.rawImage, many.rawImage = image, image
            one.cameraActive = seed % 2 == 0
            one:SetAvatarInfo(info(0, 'hero_tpose.prefab'))
            one:SetAvatarInfo(info(4, 'sword.prefab'))
            many:SetPureAvatarInfo(info(0, 'hero_tpose.prefab'), 1)
            node:SetAvatarInfo(info(0, 'hero_tpose.prefab'))
        end
        function arm(image)
            for _ = 1, 2 do
                add(one, 'XGUI::XGUIAvatar')
                add(many, 'XGUI::XGUIMultiAvatar')
                add(node, 'XGUI::XGUINodeAvatar')
            end
            add(many:GetPureAvatar(1), 'XGUI::XGUIPureAvatar')
            for _, figure in ipairs({one, node, many:GetPureAvatar(1)}) do
                local avatar = figure.xAvatar
                add(avatar, 'RirUdero::XAvatar')
                add(avatar:GetPart(0), 'RirUdero::XAvatarBodyPart')
                add(avatar:GetPart(4), 'RirUdero::XAvatarPart')
                if avatar:GetPart(0) and avatar:GetPart(0).gameObject then
                    add(avatar:GetPart(0).gameObject:AddComponent('MeshRendererOutline'), 'MeshRendererOutline')
                end
            end
            add(native.SceneObject('drag'):AddComponent('XTouchRotTarget'), 'XTouchRotTarget')
            add(native.XProjShadow.gui, 'XProjShadow')
            for _, type in ipairs({0, 4, 7}) do
                know(info(type, any(texts)), 'XGUI::XGUIAvatar::AvatarPartInfo')
            end
            know(image, 'RawImage') know(image, 'Graphic') know(image.gameObject, 'SceneObject')
            know(native.SceneObject('other').transform, 'Transform') know(one.transform, 'Transform')
            know(one.uiCamera, 'Camera')
        end)");
    constexpr int c_rounds = 60;
    int armed = 0;
    for (int seed = 1; seed <= c_rounds; ++seed)
    {
        SCOPED_TRACE(seed);
        RawImage& shown = Add<RawImage>("shown", {200, 100});
        LuaState::Set("image", Ref(&shown));
        // Even seeds begin with the camera on, odd ones with it off. If show fails halfway, the
        // globals it had not reached keep their values from the round before.
        Lua("pcall(show, " + std::to_string(seed) +
            ", image)"); // listeners of the round before may still fail
        Steps(8);
        // The returned text is either the word 'armed' or the error, so a round that could not be
        // armed is struck all the same but not counted.
        const std::string outcome = Lua("local ok, why = pcall(arm, image) return ok and 'armed' or why");
        armed += outcome == "armed";
        for (int i = 0; i < 12; ++i)
        {
            Lua("strike(20)");
            // Eleven short steps and one of 2 make about 2.2 s a round; the long one reaches
            // delays that the short ones would not.
            Step(i == 5 ? 2 : 0.02);
            for (const auto* viewers :
                 {&XGUI::XGUIAvatar::s_XGUIAvatars, &XGUI::XGUIMultiAvatar::s_XGUIAvatars})
                for (const Ref<XGUI::AvatarStage>& viewer : viewers->stored())
                {
                    // Being listed twice is as wrong here as being lost.
                    EXPECT_EQ(std::ranges::count(viewers->stored(), viewer), 1);
                    const Transform* camera =
                        viewer && viewer->uiCamera() ? viewer->uiCamera()->transform() : nullptr;
                    // A null entry fails, while a viewer without a camera passes. The text is
                    // built only on failure: with 100 entries in the history it joins 60 to 100,
                    // and max keeps the first index at 1 or above.
                    EXPECT_TRUE(viewer && IsFinite(viewer->transform()->position()) &&
                                (!camera || IsFinite(camera->position())))
                        << Lua("return table.concat(history, ' ', math.max(1, #history - 40))");
                }
        }
        // Each release has its own pcall, so that an error in the first cannot skip the second.
        Lua("pcall(X.XGUIAvatar.Release, one) pcall(X.XGUIMultiAvatar.Release, many)");
        Destroy(shown.sceneObject());
        // The number of lines is read once, before any is taken.
        for (std::size_t lines = log().size(); lines > 0; --lines)
            TakeLog("");
    }
    // At least 31 of the 60 rounds must have been armed, or the test could pass with hardly
    // anything struck. On failure arm runs once more to show its error.
    EXPECT_GT(armed, c_rounds / 2) << Lua("return select(2, pcall(arm, image))");
}
