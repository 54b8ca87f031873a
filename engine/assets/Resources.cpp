/*
 * Finds built-in objects by name, first in one bundle and then through functions that other layers
 * add. The bundle opens at the first use unless Use has set one before; after Use with null, the
 * next lookup opens the package's file again. LoadAsync asks the bundle alone, without the added
 * functions.
 */
#include "engine/assets/Resources.h"

#include "engine/assets/BundleFormat.h"
#include "engine/io/Files.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"

REGISTER(Resources)
{
    c.Operation<[](std::string_view name, const Class* kind)
                { return Resources::Load(name, kind ? *kind : ClassOf<Object>()); }>("Load", {nullptr});
    c.Operation<[](std::string_view name, const Class* kind) {
        return Resources::LoadAsync(name, kind ? *kind : ClassOf<Object>());
    }>("LoadAsync", {nullptr});
}

const std::string Resources::c_fileName = "builtin.bundle";

namespace
{
/// Stays open while the program ends.
Ref<Bundle>& s_bundle = *new Ref<Bundle>();

std::vector<Object* (*)(std::string_view)>& Sources()
{
    // Created at the first call, so a source can be added during static initialization, whatever
    // the order of the files.
    static std::vector<Object* (*)(std::string_view)> sources;
    return sources;
}

Bundle& TheBundle()
{
    if (s_bundle)
        return *s_bundle;
    std::string file = Files::roots().package + '/' + Resources::c_fileName;
    if (Files::Exists(file))
    {
        Result<Ref<Bundle>> bundle = Bundle::Open(file);
        if (bundle)
            s_bundle = *bundle;
        else
            Log::Error(bundle.error());
    }
    // An empty bundle takes the place of a file that is absent or cannot be opened. The error is
    // thus logged once and not at each lookup.
    if (!s_bundle)
        s_bundle = *Bundle::OpenBytes(BundleFormat::Assemble({}, {}));
    return *s_bundle;
}
} // namespace

void Resources::Use(Ref<Bundle> bundle)
{
    s_bundle = std::move(bundle);
}

void Resources::AddSource(Object* (*find)(std::string_view name))
{
    Sources().push_back(find);
}

Object* Resources::Load(std::string_view name, const Class& kind)
{
    if (Object* found = TheBundle().Load(name, kind))
        return found;
    // An object of another class does not end the search; the next source may have one that fits.
    for (auto find : Sources())
        if (Object* found = find(name); found && found->classRecord().Is(kind))
            return found;
    return nullptr;
}

Ref<AssetRequest> Resources::LoadAsync(std::string_view name, const Class& kind)
{
    return TheBundle().LoadAsync(name, kind);
}
