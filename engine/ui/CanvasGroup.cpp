/*
 * Works out the combined opacity and input switches of nested groups, and tells elements below
 * when an interactable switch matters to them. On walks from a transform up to the root at each
 * call and keeps no result, so it reads alpha and the flags as they are at that moment. Only
 * m_interactable is also announced, through Tell.
 */
#include "engine/ui/CanvasGroup.h"

#include "engine/objects/Register.h"
#include "engine/objects/SceneObject.h"

REGISTER(CanvasGroup, UIElement)
{
    c.Field<&CanvasGroup::alpha>("alpha");
    c.Field<&CanvasGroup::m_interactable>("interactable", Marks::Content);
    c.Property<&CanvasGroup::interactable, &CanvasGroup::setInteractable>("interactable");
    c.Field<&CanvasGroup::blocksRaycasts>("blocksRaycasts");
    c.Field<&CanvasGroup::ignoreParentGroups>("ignoreParentGroups");
}

void CanvasGroup::setInteractable(bool interactable)
{
    // The new value is stored even while the group is disabled; OnEnable then announces it if it
    // is false.
    if (std::exchange(m_interactable, interactable) != interactable && isActiveAndEnabled())
        Tell();
}

void CanvasGroup::OnEnable()
{
    UIElement::OnEnable();
    // A group that is interactable adds no restriction of its own, so its coming or going is not
    // announced.
    if (!m_interactable)
        Tell();
}

void CanvasGroup::OnDisable()
{
    UIElement::OnDisable();
    if (!m_interactable)
        Tell();
}

void CanvasGroup::Tell()
{
    sceneObject()->ForEachInChildren<UIElement>(false,
                                                [](UIElement& element)
                                                {
                                                    // Tested at each element's turn, so one that an
                                                    // earlier callback disabled is left out.
                                                    if (element.isActiveAndEnabled())
                                                        element.OnCanvasGroupChanged();
                                                });
}

CanvasGroup::Effect CanvasGroup::On(const Transform& transform)
{
    Effect effect;
    for (const Transform* at = &transform; at; at = at->parent())
    {
        const RectTransform* rect = RectTransform::Of(const_cast<Transform*>(at));
        // A plain transform between two rectangles does not end the walk.
        if (!rect)
            continue;
        bool last = false;
        for (const UIElement* element : rect->elements())
        {
            if (element->m_part != Part::Group)
                continue;
            auto& group = static_cast<const CanvasGroup&>(*element);
            // Two groups with alpha 0.5 on the path give 0.25. The clamp keeps an alpha of 3 from
            // undoing another group's dimming.
            effect.alpha *= std::clamp(group.alpha, 0.0f, 1.0f);
            effect.interactable = effect.interactable && group.m_interactable;
            effect.blocksRaycasts = effect.blocksRaycasts && group.blocksRaycasts;
            last = last || group.ignoreParentGroups;
        }
        // Tested after the inner loop, so that all groups on this object count whatever their
        // order; only those further up are cut off.
        if (last)
            break;
    }
    return effect;
}
