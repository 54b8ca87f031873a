/*
 * Gives the viewer tests two stages, an animator with the states "stand" and "bow", and an image
 * of 200 by 100 to show a viewer in. SetUp adds the files to those of the avatar fixture and then
 * loads them, so a test finds everything in place. Hero() describes a body and Open() brings up a
 * viewer whose stage has arrived.
 */
#pragma once

#include "client/avatar/viewers/XGUIAvatar.h"
#include "client/avatar/viewers/XGUIMultiAvatar.h"
#include "client/avatar/viewers/XGUINodeAvatar.h"
#include "tests/client/avatar/AvatarFixture.h"
#include "tests/engine/ui/UIFixture.h"

/// Stages, a wardrobe and an image to show them in.
class ViewersTest : public UITestOf<AvatarTest>
{
protected:
    void SetUp() override
    {
        UITestOf<AvatarTest>::SetUp();
        for (const char* name : {"stage_a.prefab", "stage_b.prefab"})
            files.push_back(
                {name,
                 R"({"components": [{"type": "BoundsObject", "fields": {"bounds": {"extents": [1, 1.5, 1]}}}],
                "children": [{"name": "Camera", "position": [0, 1, -3], "components": [{"type": "Camera"}]},
                             {"name": "Avatar", "position": [0, 0, 1], "scale": [2, 2, 2]}]})"});
        files.push_back(
            {"moves.controller", R"({"parameters": [{"name": "move"}, {"name": "jump", "type": "Trigger"}],
            "layers": [{"name": "Base", "states": [{"name": "stand", "clip": {"asset": "role_stand.anim"}},
                                                   {"name": "bow", "clip": {"asset": "role_bow.anim"}}]}]})"});
        files.push_back({"moves.overrideController", R"({"base": {"asset": "moves.controller"}})"});
        files.push_back({"role_stand.anim", R"({"length": 1})"});
        files.push_back({"role_bow.anim", R"({"length": 0.5})"});
        // Comes after the files have been listed, as they are what it is to load.
        Load();
        image = &Add<RawImage>("image", {200, 100});
    }
    static XGUI::AvatarPartInfo Hero()
    {
        // partType keeps its default, which makes this the body, part 0 in the tests.
        XGUI::AvatarPartInfo info;
        info.sklAssetName = "hero_tpose.prefab";
        info.meshAssetName = "a_body_skin.prefab";
        info.animatorController = "moves.overrideController";
        return info;
    }
    template <class T>
    T* Open(const std::string& scenery = "stage_a.prefab")
    {
        T* viewer = T::Get();
        viewer->setSceneAssetName(scenery);
        // Loading takes a number of frames that tests should not depend on, so frames are stepped
        // until the viewer reports its scenery complete.
        StepUntil([&] { return viewer->isSceneLoadComplete; });
        return viewer;
    }

    Ref<RawImage> image;
};
