#pragma once

#include "engine/objects/Component.h"

class InputField;
class Text;
namespace XGUI
{
class XListView;
}

/// Lists all views that the scripts know, and opens or closes the one that is tapped.
class XProfilerModuleAllView : public Component
{
    REGISTERED(XProfilerModuleAllView)

public:
    /// Closes the view when it is open. Does nothing while the scripts have no views.
    static void OpenCloseView(const std::string& name);

protected:
    void Start() override;

private:
    void Search(std::string text);
    void FillRow(SceneObject& row, int index) const;

    Ref<XGUI::XListView> m_ListView;
    std::vector<std::string> m_AllView; ///< in order
    std::vector<std::string> m_SearchResult;
};
