/*
 * Builds an outline of the open scenes as one string, which the registered property returns and
 * Start writes to the log.
 */
#include "engine/device/HierarchyInspector.h"

#include "engine/objects/Log.h"
#include "engine/objects/Register.h"
#include "engine/objects/Scene.h"

REGISTER(HierarchyInspector, Component)
{
    c.Property<&HierarchyInspector::text>("text");
}

std::string HierarchyInspector::text()
{
    std::string lines;
    Scenes::ForEachObject(
        [&](SceneObject& object)
        {
            // Two spaces for each ancestor, so an object with a parent and a grandparent is
            // indented by four.
            for (Transform* above = object.transform()->parent(); above; above = above->parent())
                lines += "  ";
            lines += (object.activeSelf() ? "" : "- ") + object.name() + ":";
            for (const Component* component : object.components())
                lines += " " + std::string(component->classRecord().name());
            lines += "\n";
        });
    return lines;
}

void HierarchyInspector::Start()
{
    Log::Info(text());
}
