/*
 * Passes a point or the choice of space on to the line renderers below the object. Both setters go
 * through one list, which is filled on first use.
 */
#include "client/scene/lines/LineRenersCtrl.h"

#include "engine/objects/Register.h"

REGISTER(LineRenersCtrl, Component)
{
    c.Field<&LineRenersCtrl::m_useWorldSpace>("m_useWorldSpace", Marks::Content);
    c.Property<&LineRenersCtrl::lineRenders>("lineRenders");
    c.Property<&LineRenersCtrl::useWorldSpace, &LineRenersCtrl::setUseWorldSpace>("useWorldSpace");
    c.Operation<&LineRenersCtrl::SetPosition>("SetPosition");
}

const LineRenersCtrl::Lines& LineRenersCtrl::lineRenders()
{
    if (!m_lineRenders)
    {
        // Created before the search, so an object without lines keeps an empty list and isn't
        // searched again.
        m_lineRenders.emplace();
        sceneObject()->ForEachInChildren<LineRenderer>(true, [this](LineRenderer& line)
                                                       { m_lineRenders->emplace_back(&line); });
    }
    return *m_lineRenders;
}

void LineRenersCtrl::setUseWorldSpace(bool inWorld)
{
    m_useWorldSpace = inWorld;
    // A line may be gone since the list was made, hence the check.
    for (const Ref<LineRenderer>& line : lineRenders())
        if (line)
            line->useWorldSpace = inWorld;
}

void LineRenersCtrl::SetPosition(std::int32_t index, float x, float y, float z)
{
    // Lines can differ in length: index 2 moves a point in a line of three and skips a line of
    // two.
    for (const Ref<LineRenderer>& line : lineRenders())
        if (line && index >= 0 && index < line->positionCount())
            line->SetPosition(index, {x, y, z});
}
