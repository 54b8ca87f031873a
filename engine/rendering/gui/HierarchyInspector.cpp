/*
 * Shows the objects of the scenes as text, once in the log and then on the left half of the
 * screen, one level of the hierarchy at a time. Each OnGui lists the current level anew and shows
 * one page of it; clicks only change the parent and the first index, which the next pass reads.
 */
#include "engine/rendering/gui/HierarchyInspector.h"

#include "engine/device/Screen.h"
#include "engine/io/Text.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"
#include "engine/objects/Scene.h"

REGISTER(HierarchyInspector, Component)
{
    c.Property<&HierarchyInspector::text>("text");
}

static constexpr float c_row = 24; ///< pixels

/// Its name, marked when it is inactive, and its components.
static std::string Describe(const SceneObject& object)
{
    std::string line = (object.activeSelf() ? "" : "- ") + object.name() + ":";
    for (const Component* component : object.components())
        line += " " + std::string(component->classRecord().name());
    return line;
}

std::string HierarchyInspector::text()
{
    std::string lines;
    Scenes::ForEachObject(
        [&](SceneObject& object)
        {
            // Two spaces for each ancestor, so an object with two of them is indented by four.
            for (Transform* above = object.transform()->parent(); above; above = above->parent())
                lines += "  ";
            lines += Describe(object) + "\n";
        });
    return lines;
}

void HierarchyInspector::Start()
{
    Log::Info(text());
}

std::vector<Ref<SceneObject>> HierarchyInspector::Listed() const
{
    std::vector<Ref<SceneObject>> listed;
    if (m_parent)
        for (const Transform* child : m_parent->transform()->children())
            listed.emplace_back(child->sceneObject());
    else
        Scenes::ForEachObject(
            [&](SceneObject& object)
            {
                if (!object.transform()->parent())
                    listed.emplace_back(&object);
            });
    return listed;
}

// The first index belongs to the old list, so a new level starts at its beginning. Null leads to
// the roots.
void HierarchyInspector::Show(SceneObject* parent)
{
    m_parent = parent;
    m_first = 0;
}

bool HierarchyInspector::ShowHeader(bool hasMore, int page)
{
    const auto button = [](const char* caption) {
        return Gui::Button(caption, Gui::buttonStyle(), {90, c_row});
    };
    Gui::BeginHorizontal();
    const bool isClosed = button("Close");
    if (m_parent && button("Up"))
    {
        const Transform* above = m_parent->transform()->parent();
        Show(above ? above->sceneObject() : nullptr);
    }
    // The page may have grown with the window since: going back 30 from 20 stops at 0.
    if (m_first > 0 && button("Back"))
        m_first = std::max(m_first - page, 0);
    if (hasMore && button("More"))
        m_first += page;
    Gui::EndHorizontal();
    return isClosed;
}

void HierarchyInspector::OnGui()
{
    // The hook joins its list on construction, so it may be called while the component is
    // disabled.
    if (!isActiveAndEnabled())
        return;
    const float width = static_cast<float>(Screen::width()), height = static_cast<float>(Screen::height());
    // The header and the parent's line take up to two rows: a height of 600 has 25 rows, of which
    // 22 list objects. At least 1, so that paging moves on in a tiny window.
    const int page = std::max(static_cast<int>(height / c_row) - 3, 1);
    const GuiStyle row{.alignment = GuiAlignment::MiddleLeft, .richText = false};
    // Taken before the buttons, so a click on "Up" changes the listed objects in the next pass
    // only.
    const std::vector<Ref<SceneObject>> listed = Listed();
    const int count = static_cast<int>(listed.size());

    Gui::BeginArea({0, 0, width / 2, height});
    const bool isClosed = ShowHeader(m_first + page < count, page);
    if (m_parent)
        Gui::Button(" " + Describe(*m_parent), row, {0, c_row});
    for (int i = m_first; i < std::min(m_first + page, count); ++i)
    {
        SceneObject& object = *listed[static_cast<std::size_t>(i)];
        const int children = object.transform()->childCount();
        if (Gui::Button(Format("   {0} ({1})", (object.activeSelf() ? "" : "- ") + object.name(), children),
                        row, {0, c_row}))
            Show(&object);
    }
    Gui::EndArea();
    // Waits until the area is closed and the members are no longer needed. It removes the whole
    // object, not just this component.
    if (isClosed)
        Destroy(sceneObject());
}
