#pragma once

#include "client/assets/HeldAsset.h"
#include "client/gui/views/XView.h"

namespace XGUI
{

/// Base of views that show copies of a template, which is set in content or loaded by asset name.
class TemplateView : public XView
{
    REGISTERED(TemplateView)

public:
    /// Whether the template still has to be loaded.
    bool awaitsTemplate() const { return !m_Template && !m_TemplateAsset.empty() && !m_hasFailed; }

    /// Destroys all copies, without events. Called before another template is used.
    virtual void ClearAll() {}

    void OnDestroy() override;

protected:
    /// Starts a load and cancels the current one. Does nothing without a name.
    void LoadTemplate();
    /// Called at the end of a load. Without a template, it has failed.
    virtual void OnLoadComplete() = 0;
    /// Copies the size of the template, except axes where it is 0.
    void ReadTemplateSize(Vector2& size) const;
    /// Takes a copy from the pool of pre-created ones if possible.
    SceneObject* MakeCopy(Transform* parent);
    /// Cancels a load and releases a loaded template.
    void EndTemplate();

    AssetManagement::HeldAsset<SceneObject> m_Template;
    std::string m_TemplateAsset;
    Ref<AssetManagement::AssetInternalLoader> loader; ///< while loading

private:
    bool m_hasFailed = false;

    void LoadDone(AssetManagement::AssetInternalLoader* handle);
    void ForgetLoad();
};

} // namespace XGUI
