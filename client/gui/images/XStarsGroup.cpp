/*
 * Shows as many copies of a template as m_StarNum says, at places prepared for exactly that
 * number. Start and setStarNum both end in Show, which first moves the current stars to objPools
 * and then takes them back one by one through TakeStar. A change of number therefore reuses
 * objects before it copies new ones.
 */
#include "client/gui/images/XStarsGroup.h"

#include "client/gui/base/HideTemplate.h"
#include "client/gui/base/TakeLiving.h"
#include "engine/objects/Register.h"

using namespace XGUI;

REGISTER(XStarsGroup, Component)
{
    c.Field<&XStarsGroup::m_template>("template", Marks::Content);
    c.Field<&XStarsGroup::emptyBg>("emptyBg", Marks::Content);
    c.Field<&XStarsGroup::points>("points", Marks::Content);
    // Copies contain the stars of the original.
    c.Field<&XStarsGroup::items>("items", Marks::Content);
    c.Field<&XStarsGroup::objPools>("objPools", Marks::Content);
    c.Field<&XStarsGroup::m_StarNum>("m_StarNum", Marks::Content);
    c.Property<&XStarsGroup::starNum, &XStarsGroup::setStarNum>("starNum");
}

void XStarsGroup::Start()
{
    HideTemplate(m_template);
    Show();
}

void XStarsGroup::setStarNum(std::int32_t count)
{
    m_StarNum = count;
    Show();
}

void XStarsGroup::Show()
{
    for (Ref<SceneObject>& star : std::exchange(items, {}))
        if (star)
        {
            // Each old star is hidden first, as the new number may need fewer of them.
            star->SetActive(false);
            objPools.push_back(std::move(star));
        }
    // The places for n stars are in points[n - 1]. With three entries, 3 reads index 2, while 0,
    // -1 and 4 show the empty background instead.
    const bool hasStars = m_StarNum > 0 && m_StarNum <= static_cast<std::int32_t>(points.size());
    if (emptyBg)
        emptyBg->SetActive(!hasStars);
    if (!hasStars)
        return;
    for (const Ref<RectTransform>& place : points[static_cast<std::size_t>(m_StarNum - 1)].Array)
    {
        // A missing place is skipped before a star is taken, so none leaves the pool for it.
        SceneObject* star = place ? TakeStar() : nullptr;
        if (!star)
            continue;
        star->SetActive(true);
        if (RectTransform* rect = RectTransform::Of(star->transform()))
            rect->setAnchoredPosition(place->anchoredPosition());
        star->transform()->setLocalRotation(place->localRotation());
        items.emplace_back(star);
    }
}

SceneObject* XStarsGroup::TakeStar()
{
    if (Ref<SceneObject> star = TakeLiving(objPools, [](const SceneObject&) { return true; }))
        return star;
    // Null when there is neither a pooled star nor a template. Show then leaves that place empty.
    return m_template ? Instantiate(m_template, transform()) : nullptr;
}
