#pragma once

#include "client/assets/HeldAsset.h"
#include "client/gui/views/XView.h"

namespace XGUI
{

/// Base of views that show copies of a template: one set in content, or one loaded by its asset name and given
/// back at the end.
class TemplateView : public XView
{
    REGISTERED(TemplateView)

public:
    /// It is to be loaded, and has not come or failed yet.
    bool awaitsTemplate() const { return !m_Template && !m_TemplateAsset.empty() && !m_hasFailed; }

    void OnDestroy() override;

protected:
    /// A load that is on its way already is forgotten. Does nothing without a name.
    void LoadTemplate();
    /// The load is over; there is a template unless it failed.
    virtual void OnLoadComplete() = 0;
    /// Takes over how large the template is, along each axis on which it has a size.
    void ReadTemplateSize(Vector2& size) const;
    /// Takes one that was made ahead, if there is any.
    SceneObject* MakeCopy(Transform* parent);
    /// Forgets a load and gives a loaded template back.
    void EndTemplate();

    AssetManagement::HeldAsset<SceneObject> m_Template;
    std::string m_TemplateAsset;
    Ref<AssetManagement::AssetInternalLoader> loader; ///< while it loads

private:
    bool m_hasFailed = false;

    void LoadDone(AssetManagement::AssetInternalLoader* handle);
    void ForgetLoad();
};

} // namespace XGUI
