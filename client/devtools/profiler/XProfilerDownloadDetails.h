#pragma once

#include "client/devtools/profiler/XProfilerDragButton.h"
#include "client/gui/lists/XListView.h"
#include "engine/rendering/gui/Gui.h"

class CanvasGroup;
class Text;
class Toggle;

/// Floats over the game and shows how downloads and loads go. A tap on its handle unfolds one of six lists.
class XProfilerDownloadDetails : public Component, public GuiHook
{
    REGISTERED(XProfilerDownloadDetails)

public:
    enum View : std::int32_t
    {
        Downloads = 0,
        Errors = 1,
        Aborted = 2,
        Finished = 3,
        Groups = 4,
        Loads = 5
    };

    void SelectView(std::int32_t view);
    void ShowList(bool shown);

    void OnGui() override;

protected:
    void Start() override;
    void OnEnable() override;
    void Update() override;

private:
    using Item = XGUI::XListView::ListItemRenderer;

    Ref<Routine> RefreshCoroutine();
    void Refresh();
    void OnDragged(PointerEvent* event);
    void ToggleList() { ShowList(!isShowList); }
    void FillRow(Item* item);
    void FillGroup(Item* item);
    static void SetLoadTest(bool isOn);

    void DrawDownloads() const;
    void DrawLoads() const;
    void DrawRow(Color color, const std::string& figure, const std::string& name) const;

    // Set in the template.
    Ref<Text> btnLabel, btnLabel2;
    Ref<RectTransform> root;
    Ref<XProfilerDragButton> drag;
    Ref<RectTransform> listTs;
    Ref<CanvasGroup> toggleGroup, listGroup;
    Ref<XGUI::XListView> detailsList, downGroupList;
    std::vector<Ref<Toggle>> toggles;
    Ref<Toggle> testLoadToggle;
    Ref<::Image> unState;
    Ref<Text> unNum;

    std::vector<std::string> resultKeys; ///< of the three lists that are taken when they are selected
    std::int32_t selectIndex = 0;
    bool isShowList = true;
    Rect listRect; ///< on the screen, from its upper left corner
    Ref<Texture> m_white = New<Texture>(1, 1);
};
