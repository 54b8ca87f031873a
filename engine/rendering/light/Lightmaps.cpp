/*
 * Joins the lightmaps of all open scenes into one flat list whose indices stay valid while scenes
 * come and go. No scene has to announce itself: count, FirstOf and At bring the list up to date
 * through Update before they read it.
 */
#include "engine/rendering/light/Lightmaps.h"

#include "engine/objects/AtStart.h"
#include "engine/objects/Register.h"
#include "engine/objects/Scene.h"

REGISTER(SceneLightmaps, Counted)
{
    c.Field<&SceneLightmaps::textures>("textures");
}

REGISTER(Lightmaps)
{
    c.Property<&Lightmaps::count>("count");
    c.Operation<&Lightmaps::At>("At");
}

namespace
{
struct Entry
{
    Weak<SceneLightmaps> scene;
    Ref<Texture> texture;
};

std::vector<Entry> s_all;

const AtStart s_kind = [] { Scenes::RegisterData("lightmaps", ClassOf<SceneLightmaps>()); };
} // namespace

// Scenes with 2 and 3 textures take the places 0 to 1 and 2 to 4. If the first closes, its places
// stay as dead entries and the second still begins at 2.
void Lightmaps::Update()
{
    // The places of later scenes must stay, so only the end of the list gets shorter.
    while (!s_all.empty() && !s_all.back().scene)
        s_all.pop_back();
    for (int i = 0; i < Scenes::count(); ++i)
    {
        auto& own = Scenes::At(i)->Data<SceneLightmaps>();
        if (own.textures.empty() ||
            std::any_of(s_all.begin(), s_all.end(),
                        [&](const Entry& entry) { return entry.scene.get() == &own; }))
            continue;
        for (const Ref<Texture>& texture : own.textures)
            s_all.push_back({&own, texture});
    }
}

int Lightmaps::count()
{
    Update();
    return static_cast<int>(s_all.size());
}

int Lightmaps::FirstOf(Scene& scene)
{
    Update();
    const auto first = std::ranges::find(s_all, &scene.Data<SceneLightmaps>(),
                                         [](const Entry& entry) { return entry.scene.get(); });
    return first == s_all.end() ? 0 : static_cast<int>(first - s_all.begin());
}

Texture* Lightmaps::At(int index)
{
    // count() has to run before s_all is indexed, since it may shorten the list.
    return index >= 0 && index < count() && s_all[index].scene ? s_all[index].texture.get() : nullptr;
}
