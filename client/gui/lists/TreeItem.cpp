/*
 * Connects a row of a tree with a scene object for as long as the row is visible. Show takes the
 * object, prepares its button and passes on to PlayShowEffect, which places it with a slide, a
 * fade or at once. Hide undoes this and forgets the object, while the node, the position and
 * beSelected stay in the row for the next Show. Clicks travel from the button through Clicked to
 * onClick.
 */
#include "client/gui/lists/TreeItem.h"

#include "client/core/EngineExtension.h"
#include "client/gui/base/FindShownWith.h"
#include "client/gui/controls/XButton.h"
#include "engine/objects/Register.h"
#include "engine/tweening/Tweens.h"
#include "engine/ui/CanvasGroup.h"

using namespace XGUI;

REGISTER(TreeItem, Counted)
{
    c.Field<&TreeItem::m_info>("m_info");
    c.Field<&TreeItem::isOpen>("isOpen");
    c.Field<&TreeItem::beSelected>("beSelected");
    c.Field<&TreeItem::selectIndex>("selectIndex");
    c.Field<&TreeItem::forceShow>("forceShow");
    c.Field<&TreeItem::visible>("visible");
    c.Field<&TreeItem::needRefresh>("needRefresh");
    c.Field<&TreeItem::fPosition>("fPosition");
    c.Field<&TreeItem::defaultSize>("defaultSize");
    c.Field<&TreeItem::gap>("gap");
    c.Field<&TreeItem::transfrom>("transfrom");
    c.Field<&TreeItem::gameObject>("gameObject");
    c.Field<&TreeItem::button>("button");
    c.Field<&TreeItem::lastInfo>("lastInfo", Marks::ReadWrite);
    c.Callback<&TreeItem::onClick>("onClick");
    c.Property<&TreeItem::info, &TreeItem::setInfo>("info");
    c.Property<&TreeItem::enableSelect, &TreeItem::setEnableSelect>("enableSelect");
    c.Property<&TreeItem::isSelected, &TreeItem::setIsSelected>("isSelected");
    c.Property<&TreeItem::with>("with");
    c.Property<&TreeItem::height>("height");
    c.Operation<&TreeItem::Show>("Show");
    c.Operation<&TreeItem::PlayShowEffect>("PlayShowEffect");
    c.Operation<&TreeItem::GetLastFirstInfo>("GetLastFirstInfo");
    c.Operation<&TreeItem::Hide>("Hide");
    c.Operation<&TreeItem::ApplyTweenPos>("ApplyTweenPos");
    c.Operation<&TreeItem::ApplyPos>("ApplyPos");
}

void TreeItem::setInfo(Ref<TreeItemInfo> info)
{
    // Compared before m_info is replaced. A row without a button needs no update, since Show sets
    // the label.
    if (button && info && m_info && info->title != m_info->title)
        button->setLabel(info->title);
    m_info = std::move(info);
    // The remembered leaf belongs to the former node.
    lastInfo = nullptr;
}

TreeItemInfo* TreeItem::GetLastFirstInfo()
{
    // Remembered after the first walk. If A has the children B and C, and B has the child D, the
    // result for A is D. Changes to the children do not reset it, but setInfo does.
    if (!lastInfo)
    {
        lastInfo = m_info;
        while (lastInfo && !lastInfo->list.empty())
            lastInfo = lastInfo->list.front();
    }
    return lastInfo;
}

bool TreeItem::enableSelect() const
{
    // The flag is kept in the button, so a row without an object answers false, and setting it
    // then has no effect.
    return button && button->enableSelect;
}

void TreeItem::setEnableSelect(bool enable)
{
    if (button)
        button->enableSelect = enable;
}

void TreeItem::setIsSelected(bool selected)
{
    // Kept in the row too, so that Show can restore it on another object.
    beSelected = selected;
    if (button)
        button->setIsSelected(selected);
}

void TreeItem::Show(SceneObject& object, RectTransform* content, float viewHeight, bool noEffect,
                    bool needEffect)
{
    if (visible || !m_info)
        return;
    visible = true;
    needRefresh = false;
    gameObject = &object;
    transfrom = RectTransform::Of(object.transform());
    object.SetActive(true);
    button = FindShownWith<XButton>(object);
    if (!button)
        button = object.AddComponent<XButton>();
    // Hide has to remove this listener, or the object would go on reporting clicks to this row.
    button->onClick->AddListener(this, &TreeItem::Clicked);
    button->setGroup(nullptr);
    button->setLabel(m_info->title);
    button->setIsSelected(beSelected);
    PlayShowEffect(content, viewHeight, noEffect, needEffect);
}

void TreeItem::PlayShowEffect(RectTransform* content, float viewHeight, bool noEffect, bool needEffect)
{
    if (!transfrom || !m_info)
        return;
    // Comes first, because the positions set below are relative to the parent.
    EngineExtension::SetParentOEx(*transfrom, content);
    if (m_info->layer != 1)
    {
        ApplyPos();
        // Without an effect no group is added. One left from an earlier fade still has to be
        // found, so that its alpha returns to 1.
        auto* group = noEffect ? transfrom->GetComponent<CanvasGroup>()
                               : EngineExtension::TryAddComponent<CanvasGroup>(*gameObject);
        if (!group)
            return;
        // It may have left the view during its last fade.
        Tweens::Kill(group);
        group->alpha = noEffect ? 1.0f : 0.0f;
        if (!noEffect)
            Tweens::Alpha(*group, 1, 0.5f)->unscaled = true;
        return;
    }
    // Start of the slide, just below the view: a view of 600 and a row of 50 give -650. Unless the
    // slide is enabled, ApplyPos replaces it at once.
    if (!noEffect)
        transfrom->setLocalPosition({0, -viewHeight - height(), 0});
    if (needEffect && !noEffect)
        ApplyTweenPos();
    else
        ApplyPos();
}

void TreeItem::Hide()
{
    if (button && button->onClick)
        button->onClick->RemoveListener(this, &TreeItem::Clicked);
    // Clears the mark on the button but not beSelected, so the row is selected again when it is
    // next shown.
    if (button)
        button->setIsSelected(false);
    if (m_slide)
        m_slide->Kill();
    m_slide = nullptr;
    button = nullptr;
    gameObject = nullptr;
    transfrom = nullptr;
    // Listeners do not outlast the object. Whoever shows the row again has to set them again.
    onClick = nullptr;
    visible = false;
    needRefresh = false;
}

void TreeItem::ApplyPos()
{
    // A slide still running would move the row away from the position set here.
    if (m_slide)
        m_slide->Kill();
    if (transfrom)
        transfrom->setLocalPosition({fPosition, 0});
}

void TreeItem::ApplyTweenPos()
{
    if (m_slide)
        m_slide->Kill();
    // Already in place, so no tween is needed.
    if (!transfrom || transfrom->localPosition() == Vector3(fPosition, 0))
        return;
    // The horizontal position changes at once, and the tween moves the row vertically from where
    // it is now.
    transfrom->setLocalPosition({fPosition.x, transfrom->localPosition().y, 0});
    m_slide = Tweens::LocalY(*transfrom, fPosition.y, 0.2f);
    m_slide->unscaled = true;
}

void TreeItem::Clicked()
{
    // A listener may release the row. This reference keeps it alive to the end of the method, and
    // the button is tested afterwards because Hide clears it.
    Ref<TreeItem> self(this);
    onClick.Raise(this);
    // The button selects itself, but the tree decides whether the row is selected.
    if (button)
        button->SetSelected(beSelected, false);
}
