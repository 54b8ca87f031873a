#pragma once

#include "client/gui/lists/TreeItemInfo.h"
#include "engine/tweening/Tween.h"
#include "engine/ui/RectTransform.h"

namespace XGUI
{

class XButton;

/// A row of a tree list. It has a scene object only while it is shown.
class TreeItem : public Counted
{
    REGISTERED(TreeItem)

public:
    Ref<TreeItemInfo> m_info;
    bool isOpen = false; ///< it has a place in the list
    bool beSelected = false;
    std::vector<std::int32_t> selectIndex; ///< which of its children are selected
    bool forceShow = false;                ///< shown even outside the view
    bool visible = false;
    bool needRefresh = false;     ///< scripts are to fill it anew
    Vector2 fPosition{0};         ///< of its upper left corner in the content
    Vector2 defaultSize{100, 50}; ///< while it has no object
    Vector2 gap{0};               ///< to the next row
    Ref<RectTransform> transfrom;
    Ref<SceneObject> gameObject;
    Ref<XButton> button;
    Weak<TreeItemInfo> lastInfo; ///< the first leaf, once it was asked for
    Action<TreeItem*> onClick;

    TreeItemInfo* info() const { return m_info; }
    /// Keeps the label up to date, too.
    void setInfo(Ref<TreeItemInfo> info);
    /// The first child of the first child, and so on; itself when it has none.
    TreeItemInfo* GetLastFirstInfo();

    bool enableSelect() const;
    void setEnableSelect(bool enable);
    bool isSelected() const { return beSelected; }
    void setIsSelected(bool selected);

    Vector2 size() const { return transfrom ? transfrom->sizeDelta() : defaultSize; }
    float with() const { return size().x; }
    float height() const { return size().y; }

    /// Takes the object as its own. Does nothing while it has one.
    void Show(SceneObject& object, RectTransform* content, float viewHeight, bool noEffect, bool needEffect);
    /// Rows of the first depth come from below the view, deeper ones fade in. `noEffect` is for a fast scroll,
    /// `needEffect` lets the former slide.
    void PlayShowEffect(RectTransform* content, float viewHeight, bool noEffect, bool needEffect);
    /// Lets go of the object.
    void Hide();

    void ApplyPos();
    /// Slides there.
    void ApplyTweenPos();

private:
    void Clicked();

    Ref<Tween> m_slide;
};

} // namespace XGUI
