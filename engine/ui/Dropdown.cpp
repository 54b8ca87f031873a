/*
 * Shows the chosen option in a caption and, on a click or submit, opens a list of all options.
 * Show copies the template, fills it through AddItem, puts a screen-wide blocker just beneath it
 * and turns the list to where it has room. Choosing an item or clicking the blocker ends in Hide,
 * which destroys both objects, so each opening builds them anew. Values from items and callers
 * pass through Set, which clamps them, updates the caption and notifies the listeners if asked to.
 */
#include "engine/ui/Dropdown.h"

#include "engine/objects/LiveField.h"
#include "engine/objects/MadeAtRuntime.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/GraphicRaycaster.h"
#include "engine/ui/Layout.h"
#include "engine/ui/ScrollRect.h"
#include "engine/ui/Text.h"
#include "engine/ui/TextMeshText.h"
#include "engine/ui/Toggle.h"

REGISTER(Dropdown::Option)
{
    c.Field<&Option::text>("text");
    c.Field<&Option::image>("image");
}

REGISTER(Dropdown, Selectable)
{
    c.Field<&Dropdown::m_options>("options", Marks::Content);
    c.Field<&Dropdown::m_value>("value", Marks::Content);
    c.Property<&Dropdown::options, &Dropdown::setOptions>("options");
    c.Property<&Dropdown::value, &Dropdown::setValue>("value");
    LiveField<&Dropdown::captionText, &Dropdown::ShowCaption>(c, "captionText");
    LiveField<&Dropdown::captionImage, &Dropdown::ShowCaption>(c, "captionImage");
    c.Field<&Dropdown::listTemplate>("template");
    c.Field<&Dropdown::onValueChanged>("onValueChanged");
    c.Operation<&Dropdown::SetValueWithoutNotify>("SetValueWithoutNotify");
    c.Operation<&Dropdown::Show>("Show");
    c.Operation<&Dropdown::Hide>("Hide");
}

namespace
{
// A label that is null or of another type matches neither cast and is left alone.
void Write(Graphic* label, const std::string& text)
{
    if (auto* plain = dynamic_cast<Text*>(label))
        plain->setText(text);
    else if (auto* mesh = dynamic_cast<TextMeshText*>(label))
        mesh->setText(text);
}

/// Lies over everything else of the interface.
void Raise(SceneObject& object, int order)
{
    auto* canvas = object.AddComponent<Canvas>();
    // Without its own sorting the object would keep the place of the canvas around it, and the
    // order below would not lift it.
    canvas->setOverrideSorting(true);
    canvas->setSortingOrder(order);
    object.AddComponent<GraphicRaycaster>();
}
} // namespace

void Dropdown::OnEnable()
{
    Selectable::OnEnable();
    if (listTemplate)
        listTemplate->sceneObject()->SetActive(false);
    ShowCaption();
}

void Dropdown::OnDisable()
{
    // The blocker hangs under the root canvas, not under this object, so it would stay behind and
    // catch clicks if it were not destroyed here.
    Hide();
    Selectable::OnDisable();
}

void Dropdown::setOptions(std::vector<Option> options)
{
    m_options = std::move(options);
    // Clamps the old index to the new options without telling the listeners. The caption is
    // refreshed separately, since Set returns early when the index stays the same although its
    // text may be new.
    Set(m_value, false);
    ShowCaption();
    if (!m_list)
        return;
    Hide(); // it offers the old ones
    if (!m_options.empty())
        Show();
}

void Dropdown::Set(int value, bool notify)
{
    // With three options, 7 becomes 2 and -1 becomes 0. Without options the upper bound is held at
    // 0, so the value is 0.
    value = std::clamp(value, 0, std::max(static_cast<int>(m_options.size()) - 1, 0));
    if (std::exchange(m_value, value) == value)
        return;
    ShowCaption();
    if (notify && onValueChanged)
        onValueChanged->Invoke(value);
}

void Dropdown::ShowCaption()
{
    const auto chosen = static_cast<std::size_t>(m_value);
    // The value can point at no option, as 0 does in an empty list. A blank option then clears the
    // caption.
    const Option option = chosen < m_options.size() ? m_options[chosen] : Option();
    Write(captionText, option.text);
    if (captionImage)
    {
        captionImage->setSprite(option.image);
        // Without a sprite the image is disabled rather than drawn empty.
        captionImage->setEnabled(bool(option.image));
    }
}

void Dropdown::AddItem(SceneObject& pattern, int index)
{
    SceneObject* item = Instantiate(&pattern, pattern.transform()->parent());
    item->setName("Item " + std::to_string(index) + ": " + m_options[index].text);
    // A plain text is preferred; the search includes inactive objects because the list is not
    // active yet.
    Graphic* label = item->GetComponentInChildren<Text>(true);
    Write(label ? label : item->GetComponentInChildren<TextMeshText>(true), m_options[index].text);
    if (Transform* picture = item->transform()->Find("Item Image"))
        if (auto* image = picture->sceneObject()->GetComponent<Image>())
        {
            image->setSprite(m_options[index].image);
            image->setEnabled(bool(m_options[index].image));
        }
    auto* toggle = item->GetComponent<Toggle>();
    // Marks the current option without an event, so that filling the list does not choose
    // anything.
    toggle->SetIsOnWithoutNotify(index == m_value);
    // The toggle's new state is ignored: clicking the option already chosen switches it off, yet
    // must close the list as well. The dropdown is held by a Ref because it may be gone by then.
    toggle->onValueChanged->AddListener(
        [self = Ref<Dropdown>(this), index](bool)
        {
            if (!self)
                return;
            self->Hide();
            self->setValue(index);
        });
    // One below the other, where no layout group places them. The first stands where the pattern does, or at the top
    // of content that has grown away from under it.
    RectTransform& place = *RectTransform::Of(item->transform());
    const RectTransform& first = *RectTransform::Of(pattern.transform());
    // With items 20 high, the one at index 3 goes 60 below the first.
    const Vector2 down(0, place.size().y * static_cast<float>(index));
    place.setAnchoredPosition(first.anchoredPosition() - down);
    // A pattern not anchored to the top edge no longer lies there after Show has resized the
    // content. This does not concern items directly in the list, whose size Show leaves alone.
    if (place.parent() != m_list->transform() && first.anchorMin().y < 1)
    {
        // If the parent's upper edge is at 0 and the item reaches 10 above its pivot, top is -10;
        // with a height of 20, index 2 then lands at -50.
        const float top = RectTransform::Of(place.parent())->rect().max().y - place.rect().max().y;
        place.setLocalPosition({place.localPosition().x, top - down.y, 0});
    }
    item->SetActive(true);
}

void Dropdown::Show()
{
    const Canvas* drawnBy = canvas();
    // An open list stays as it is, so a second call does not build another.
    if (m_list || !listTemplate || !drawnBy || !isActiveAndEnabled() || !IsInteractable())
        return;
    m_list = Instantiate(listTemplate->sceneObject(), listTemplate->parent());
    m_list->setName("Dropdown List");
    m_list->AddComponent<MadeAtRuntime>();
    // The toggle found here is the pattern for all items, and its parent is the content that holds
    // them.
    auto* pattern = m_list->GetComponentInChildren<Toggle>(true);
    if (!pattern)
    {
        // Destroyed before the throw, so that no half-built list remains in the scene.
        DestroyNow(m_list);
        throw std::logic_error("The list of \"" + name() + "\" has no toggle for its items");
    }
    RectTransform& content = *RectTransform::Of(pattern->transform()->parent());
    // Five options with a pattern 20 high need 100.
    float height = pattern->rectTransform()->size().y * static_cast<float>(m_options.size());
    if (&content != m_list->transform())
        content.SetSizeWithCurrentAnchors(1, height);
    for (int i = 0; i < static_cast<int>(m_options.size()); ++i)
        AddItem(*pattern->sceneObject(), i);
    // The pattern itself is no option and would show as an extra row.
    pattern->sceneObject()->SetActive(false);
    constexpr int c_above = 30000;
    Raise(*m_list, c_above);

    m_blocker = SceneObject::Make("Blocker", drawnBy->rootCanvas()->transform());
    m_blocker->AddComponent<MadeAtRuntime>();
    m_blocker->setLayer(drawnBy->sceneObject()->layer());
    auto* rect = m_blocker->AddComponent<RectTransform>();
    // Anchors from corner to corner and no extra size stretch the blocker over the whole root
    // canvas.
    rect->setAnchorMin({0, 0});
    rect->setAnchorMax({1, 1});
    rect->setSizeDelta({0, 0});
    // One below the list, so items get their clicks first and the blocker takes those beside them.
    Raise(*m_blocker, c_above - 1);
    m_blocker->AddComponent<Image>()->setColor(c_clear);
    m_blocker->AddComponent<Button>()->onClick->AddListener(
        [self = Ref<Dropdown>(this)]
        {
            if (self)
                self->Hide();
        });
    // Done before the list becomes active, so that it first appears on its final side.
    KeepOnScreen();
    // Has to precede ShowChosen, whose search for the ScrollRect does not ask for inactive
    // objects.
    m_list->SetActive(true);
    ShowChosen(content);
}

/// Scrolls the list to its top, or as far as the selected option is from there.
void Dropdown::ShowChosen(RectTransform& content)
{
    auto* scroll = m_list->GetComponentInChildren<ScrollRect>();
    if (!scroll || scroll->content != &content)
        return;
    Layout::Rebuild(content); // it may have a layout group
    // With five options, index 1 gives 1 - 1/4 = 0.75, where 1 is the top. Counting at least two
    // options avoids a division by zero.
    const auto last = static_cast<float>(std::max<std::size_t>(m_options.size(), 2) - 1);
    scroll->setVerticalNormalizedPosition(1 - static_cast<float>(m_value) / last);
}

/// Shows the list on the other side of the control, as in a mirror.
static void Mirror(RectTransform& list, int axis)
{
    Vector2 low = list.anchorMin(), high = list.anchorMax(), pivot = list.pivot(),
            place = list.anchoredPosition();
    // A list hanging below has anchors 0, pivot 1 and, say, position -2; it becomes anchors 1,
    // pivot 0 and position 2, standing above. A second call restores the first state.
    std::tie(low[axis], high[axis]) = std::pair(1 - high[axis], 1 - low[axis]);
    pivot[axis] = 1 - pivot[axis];
    place[axis] = -place[axis];
    list.setAnchorMin(low);
    list.setAnchorMax(high);
    list.setPivot(pivot);
    list.setAnchoredPosition(place);
}

void Dropdown::KeepOnScreen()
{
    const RectTransform& screen = *canvas()->rootCanvas()->rectTransform();
    RectTransform& list = *RectTransform::Of(m_list->transform());
    auto missing = [&](int axis)
    {
        // Largest distance by which a corner sticks out, in units of the root canvas, or 0 if none
        // does. With a lower edge at -300, a corner at -350 gives 50.
        float most = 0;
        for (const Vector3 corner : list.worldCorners())
        {
            const float at = screen.InverseTransformPoint(corner)[axis];
            most = std::max({most, screen.rect().min()[axis] - at, at - screen.rect().max()[axis]});
        }
        return most;
    };
    constexpr float c_hair = 0.01f;
    for (int axis : {0, 1})
        if (const float before = missing(axis); before > c_hair)
        {
            Mirror(list, axis);
            // Turned back unless the other side is better: 50 before and 80 after is undone, 50
            // and 20 is kept, although it still sticks out.
            if (missing(axis) >= before)
                Mirror(list, axis);
        }
}

void Dropdown::Hide()
{
    // The members are emptied before the objects are destroyed, so code that runs during this
    // finds the list closed. Both are null when nothing is shown, as is usual on the call from
    // OnDisable.
    DestroyNow(std::exchange(m_list, nullptr));
    DestroyNow(std::exchange(m_blocker, nullptr));
}

void Dropdown::OnPointerClick(PointerEvent& event)
{
    if (Takes(event))
        Show();
}

void Dropdown::OnSubmit(PointerEvent&)
{
    Show();
}
