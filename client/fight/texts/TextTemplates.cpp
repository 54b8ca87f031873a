/*
 * Keeps one template per path in a shared map and makes copies of it. A copy that is asked for
 * before its template is there starts the load and yields null, so a caller has to ask again
 * later.
 */
#include "client/fight/texts/TextTemplates.h"

#include "client/assets/HeldAsset.h"
#include "client/fight/tick/MapFtingPro.h"

using AssetManagement::HeldAsset;

namespace
{
struct Template : Counted
{
    HeldAsset<SceneObject> object;
    bool isLoading = false;

    Ref<Routine> Load(std::string path)
    {
        co_await object.Load(std::move(path));
        isLoading = false;
    }
};
State<std::unordered_map<std::string, Ref<Template>>> s_templates;
} // namespace

void TextTemplates::Load(const std::string& path)
{
    Ref<Template>& known = s_templates[path];
    if (!known)
        known = New<Template>();
    Component* host = VIrad::Mapfting::MapFtingPro::instance()->host();
    if (known->object || known->isLoading || path.empty() || !host)
        return;
    // Set before the routine starts, so that another call for this path during the load does not
    // start a second one.
    known->isLoading = true;
    const Ref<Template> loading = known;
    host->StartRoutine(loading->Load(path));
}

SceneObject* TextTemplates::Copy(const std::string& path)
{
    if (const auto found = s_templates.find(path); found != s_templates.end() && found->second->object)
        return Instantiate(found->second->object.get());
    Load(path);
    return nullptr;
}

void TextTemplates::Release()
{
    s_templates.clear();
}
