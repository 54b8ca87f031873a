#pragma once

#include "client/assets/HeldAsset.h"
#include "engine/lua/LuaState.h"
#include "engine/objects/SceneObject.h"

/// Shows a common view in place of one that is still loading. The scripts make that view and bring it up to date.
class ViewLoader : public Component
{
    REGISTERED(ViewLoader)

public:
    Ref<AssetManagement::AssetInternalLoader> loader; ///< of the real view
    std::string targetViewName;                       ///< name of the real view, for the scripts
    bool checkDownload = true; ///< only while something is downloaded for it; else at once
    std::string loadprefab = "GUI_CommonLoad_View.prefab";
    std::string luaViewName = "game.modules.common.views.CommonLoadView";

    AssetManagement::HeldAsset<SceneObject> rawLoadGameObject; ///< the template, once it is loaded
    Ref<SceneObject> instanceLoadGameObject;                   ///< what shows; none while nothing does

    /// Begins with the loader that is set now.
    void ReStart();

protected:
    void OnDestroy() override;

private:
    Ref<Routine> Watch();
    Ref<Routine> ShowLoadView();
    void InitLoadView();
    void RemoveLoadView();

    LuaTable m_LuaViewObject;
};
