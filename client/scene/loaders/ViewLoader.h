#pragma once

#include "client/assets/HeldAsset.h"
#include "engine/lua/LuaState.h"
#include "engine/objects/SceneObject.h"

/// Shows a common view in place of a view that is still loading. The scripts create and update it.
class ViewLoader : public Component
{
    REGISTERED(ViewLoader)

public:
    Ref<AssetManagement::AssetInternalLoader> loader; ///< loader of the real view
    std::string targetViewName;                       ///< name of the real view, for the scripts
    bool checkDownload = true;                        ///< appears only during downloads, otherwise at once
    std::string loadprefab = "GUI_CommonLoad_View.prefab";
    std::string luaViewName = "game.modules.common.views.CommonLoadView";

    AssetManagement::HeldAsset<SceneObject> rawLoadGameObject; ///< template, once it is loaded
    Ref<SceneObject> instanceLoadGameObject;                   ///< visible instance; null while hidden

    /// Starts with the loader that is set now.
    void ReStart();

protected:
    void OnEnable() override;
    void OnDestroy() override;

private:
    Ref<Routine> Watch();
    Ref<Routine> ShowLoadView();
    void InitLoadView();
    void RemoveLoadView();

    LuaTable m_LuaViewObject;
};
