#include "engine/assets/OrphanedAssets.h"

#include "engine/objects/Event.h"
#include "engine/objects/SceneObject.h"
#include "engine/objects/Walk.h"

namespace
{
struct Kept
{
    Weak<Object> object;
    Ref<SceneObject> tree; ///< of a template, which would end although a part of it is in use
};

std::vector<Kept>& s_orphans = *new std::vector<Kept>(); // what is left stays while the program ends
constexpr std::size_t c_few = 64;                        ///< so many are looked through each time
std::size_t s_enough = 0; ///< of more than those, so many pay for the next sweep

using Found = const std::function<void(Counted&)>&;

/// The object whose life a reference prolongs: for a part of a template its root, none for what a scene owns.
Counted* KeptBy(Counted& reference)
{
    auto* component = dynamic_cast<Component*>(&reference);
    auto* object = component ? component->sceneObject() : dynamic_cast<SceneObject*>(&reference);
    if (!object)
        return component ? nullptr : &reference;
    return object->isTemplate() ? object->transform()->root()->sceneObject() : nullptr;
}

void VisitParts(SceneObject& object, Found visit)
{
    visit(object);
    for (Component* component : object.components())
        visit(*component);
    for (Transform* child : object.transform()->children())
        VisitParts(*child->sceneObject(), visit);
}

/// Counts references within a group of objects, to find those that are also held from outside.
class Group
{
public:
    void Add(Counted& object)
    {
        auto [at, isNew] = m_outside.emplace(&object, 0);
        if (!isNew)
            return;
        int references = object.handle()->strong;
        if (auto* tree = dynamic_cast<SceneObject*>(&object))
            VisitParts(*tree,
                       [&](Counted& part)
                       {
                           if (&part != tree)
                               references += part.handle()->strong - 1; // one is the tree's own
                       });
        at->second += references;
        Visit(object,
              [this](Counted& other)
              {
                  Add(other);
                  --m_outside[&other];
              });
    }

    /// Leaves out a reference that does not count.
    void Discount(Counted& object) { --m_outside[&object]; }

    /// Takes out what is held from outside, and all that it holds.
    void RemoveHeld()
    {
        std::vector<Counted*> held;
        for (const auto& [object, outside] : m_outside)
            if (outside > 0)
                held.push_back(object);
        while (!held.empty())
        {
            Counted* object = held.back();
            held.pop_back();
            if (m_outside.erase(object))
                Visit(*object, [&](Counted& other) { held.push_back(&other); });
        }
    }

    bool Contains(Counted* object) const { return m_outside.contains(object); }

private:
    /// All that the object keeps alive.
    static void Visit(Counted& object, Found found)
    {
        auto visit = [&](const Type& type, void* at)
        {
            if (type.kind != Kind::Reference && type.kind != Kind::Shared)
                return;
            Counted* referred = static_cast<Ref<Counted>*>(at)->get();
            if (Counted* kept = referred ? KeptBy(*referred) : nullptr)
                found(*kept);
        };
        if (auto* tree = dynamic_cast<SceneObject*>(&object))
            VisitParts(*tree, [&](Counted& part) { VisitReferences(part.classRecord(), &part, visit); });
        else if (auto* event = dynamic_cast<EventBase*>(&object))
            VisitReferences(TypeOf<std::vector<ContentListener>>(), &event->contentListeners, visit);
        else
            VisitReferences(object.classRecord(), &object, visit);
    }

    std::unordered_map<Counted*, int> m_outside;
};
} // namespace

void OrphanedAssets::Add(std::vector<Ref<Object>> objects)
{
    for (const Ref<Object>& object : objects)
        if (object)
            s_orphans.push_back({object, dynamic_cast<SceneObject*>(object.get())});
    objects.clear();
    if (s_orphans.size() > c_few && s_orphans.size() < s_enough)
        return;
    Sweep();
    s_enough = s_orphans.size() * 2;
}

void OrphanedAssets::Sweep()
{
    std::erase_if(s_orphans, [](const Kept& kept) { return !kept.object; });
    Group group;
    for (const Kept& kept : s_orphans)
        group.Add(*kept.object);
    for (const Kept& kept : s_orphans)
        if (kept.tree)
            group.Discount(*kept.tree);
    group.RemoveHeld();
    for (const Kept& kept : std::vector(s_orphans))
        if (kept.object && group.Contains(kept.object))
            DestroyNow(kept.object);
    std::erase_if(s_orphans, [](const Kept& kept) { return !kept.object; });
}
