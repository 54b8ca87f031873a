#pragma once

#include "client/gui/lists/TreeItemInfo.h"
#include "engine/tweening/Tween.h"
#include "engine/ui/RectTransform.h"

namespace XGUI
{

class XButton;

/// Row of a tree list. It has a scene object only while it is visible.
class TreeItem : public Counted
{
    REGISTERED(TreeItem)

public:
    Ref<TreeItemInfo> m_info;
    bool isOpen = false; ///< whether its parents are open, so that it is part of the list
    bool beSelected = false;
    std::vector<std::int32_t> selectIndex; ///< indices of its selected children
    bool forceShow = false;                ///< keeps its object outside the view
    bool visible = false;
    bool needRefresh = false;     ///< whether scripts have to fill it again
    Vector2 fPosition{0};         ///< upper left corner in the content
    Vector2 defaultSize{100, 50}; ///< size while it has no object
    Vector2 gap{0};               ///< distance to the next row
    Ref<RectTransform> transfrom;
    Ref<SceneObject> gameObject;
    Ref<XButton> button;
    Weak<TreeItemInfo> lastInfo; ///< first leaf below it, once it was requested
    Action<TreeItem*> onClick;

    TreeItemInfo* info() const { return m_info; }
    /// Sets the node, and updates the label.
    void setInfo(Ref<TreeItemInfo> info);
    /// First leaf below it: the first child of the first child, and so on. Itself when it has no children.
    TreeItemInfo* GetLastFirstInfo();

    bool enableSelect() const;
    void setEnableSelect(bool enable);
    bool isSelected() const { return beSelected; }
    void setIsSelected(bool selected);

    Vector2 size() const { return transfrom ? transfrom->sizeDelta() : defaultSize; }
    float with() const { return size().x; }
    float height() const { return size().y; }

    /// Assigns its object. Does nothing when it has one.
    void Show(SceneObject& object, RectTransform* content, float viewHeight, bool noEffect, bool needEffect);
    /// Rows of the first level slide in from below, deeper ones fade in. `noEffect` is for fast scrolling,
    /// `needEffect` enables the slide.
    void PlayShowEffect(RectTransform* content, float viewHeight, bool noEffect, bool needEffect);
    /// Releases its object.
    void Hide();

    void ApplyPos();
    /// Slides to its position.
    void ApplyTweenPos();

private:
    void Clicked();

    Ref<Tween> m_slide;
};

} // namespace XGUI
