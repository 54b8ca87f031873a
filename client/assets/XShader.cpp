/*
 * Loads the bundle that holds `Default-Texture.shader` and sorts its objects by class into static
 * maps, keyed by object name. `Start` runs `LoadShaders`, which waits for the bundle and passes it
 * to `RegisterAll`; that requests the assets outside `s_IgnoreInit`, registers what comes and
 * raises `onShaderInitFinish`. The getters only look into the maps, except that `GetShader` loads
 * a left-out shader when it is first asked for. `Update` stands apart and hands the running time
 * to the shaders.
 */
#include "client/assets/XShader.h"

#include "client/assets/AssetUtility.h"
#include "client/core/XLogger.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"
#include "engine/rendering/materials/ShaderGlobals.h"

using namespace AssetManagement;

REGISTER(XShader, Component)
{
    c.Operation<&XShader::LoadShaders>("LoadShaders");
    c.Operation<&XShader::GetShader>("GetShader");
    c.Operation<&XShader::GetMaterial>("GetMaterial");
    c.Operation<&XShader::GetTexture>("GetTexture");
    c.Operation<&XShader::GetOther>("GetOther");
    c.Static<&XShader::isInitSuccessful>("isInitSuccessful");
    c.Static<&XShader::onShaderInitFinish>("onShaderInitFinish");
    c.Static<&XShader::s_IgnoreInit>("s_IgnoreInit");
    c.Field<&XShader::progress>("progress", Marks::ReadWrite);
}

namespace
{
// The first two belong crosswise. The materials are only left out: no shader is called "x".
const std::map<std::string, std::string> c_ignoreInit{
    {"charactar-pbr-standard-xray.shader", "X_Shader/C_Charactar/PBR/Standard"},
    {"charactar-pbr-standard.shader", "X_Shader/C_Charactar/PBR/StandardXray"},
    {"scene-lit-blinnphong-rsky-weather-wind.shader", "X_Shader/B_Scene/Light BlinnPhong RSKY Weather Wind"},
    {"scene-lit-blinnphong-rsky-weather.shader", "X_Shader/B_Scene/Light BlinnPhong RSKY Weather"},
    {"scene-lit-blinnphong-rsky.shader", "X_Shader/B_Scene/Light BlinnPhong RSKY"},
    {"scene-lit-blinnphong.shader", "X_Shader/B_Scene/Light BlinnPhong"},
    {"scene-lit-blinnphong-rmc.shader", "X_Shader/B_Scene/Light BlinnPhong RMC"},
    {"scene-lit-blinnphong-terrain.shader", "X_Shader/B_Scene/Light BlinnPhong Terrain"},
    {"scene-lit-blinnphong-terrain-weather.shader", "X_Shader/B_Scene/Light BlinnPhong Terrain Weather"},
    {"x_shader_b_scene_light blinnphong rmc.mat", "x"},
    {"x_shader_b_scene_light blinnphong rsky weather wind.mat", "x"},
    {"x_shader_b_scene_light blinnphong rsky weather.mat", "x"},
    {"x_shader_b_scene_light blinnphong rsky.mat", "x"},
    {"x_shader_b_scene_light blinnphong.mat", "x"},
};

template <class T>
T* Find(const std::unordered_map<std::string, Ref<T>>& map, const std::string& name)
{
    auto at = map.find(name);
    return at == map.end() ? nullptr : at->second.get();
}

/// The first of a name stays.
template <class T>
void Add(std::unordered_map<std::string, Ref<T>>& map, Object* object, std::string_view label)
{
    // The cast checks nothing: `Register` must have tested the class that belongs to this map.
    if (!map.try_emplace(object->name(), static_cast<T*>(object)).second)
        XLogger::ERROR_Format("XShader::InitShaders() {0}already exist ! name={1}", label, object->name());
}
} // namespace

// Stands below `c_ignoreInit`, since statics of one source file are built in their order and this
// one copies it.
State<std::map<std::string, std::string>> XShader::s_IgnoreInit = c_ignoreInit;

void XShader::Start()
{
    StartRoutine(LoadShaders());
}

void XShader::Update()
{
    static const PropertyId c_time("_XTime");
    const auto time = static_cast<float>(Clock::realTime());
    // At 40 seconds the shaders get 2, 40, 80 and 120, so they can pick a speed without a
    // multiplication.
    ShaderGlobals::SetVector(c_time, {time / 20, time, 2 * time, 3 * time});
}

Ref<Routine> XShader::LoadShaders()
{
    co_await NextFrame();
    // Held in a `Ref`, as the loader is used again after each wait.
    Ref<AssetInternalLoader> loader = AssetUtility::LoadAsset<Object>("Default-Texture.shader");
    if (!loader)
    {
        XLogger::ERROR("XShader::InitShaders loader is null");
        co_return;
    }
    while (!loader->IsDone())
    {
        progress = loader->GetProgress();
        co_await NextFrame();
    }
    // Set after a failed load too, so 1 means that the bundle's load is over; `isInitSuccessful`
    // follows later, and only on success.
    progress = 1;
    if (!loader->Error().empty())
        XLogger::ERROR_Format("XShader::InitShaders  {0}", loader->Error());
    else
        co_await RegisterAll(loader->XAssetBundle());
}

Ref<Routine> XShader::RegisterAll(Ref<XAssetBundle> bundle)
{
    // Kept for `GetShader`, which may load from it long after this routine has ended.
    s_AssetBundle = bundle->Bundle;
    bundle->DestoryTime = -1;
    std::vector<Ref<AssetRequest>> requests;
    // All requests go out before the first wait, so they need not run one after another.
    for (const std::string& name : s_AssetBundle->names())
        if (!s_IgnoreInit.contains(name))
            requests.push_back(s_AssetBundle->LoadAsync(name));
    // Results are taken in the order of `names()`, whichever request ends first. Which of two
    // objects with one name stays thus does not depend on timing.
    for (const Ref<AssetRequest>& request : requests)
    {
        while (!request->done())
            co_await NextFrame();
        // A request that brought no asset is passed over and does not stop the rest.
        if (request->asset())
            Register(request->asset());
    }
    // Set before the event, so that handlers already find it true and the maps filled.
    isInitSuccessful = true;
    onShaderInitFinish.Raise();
    XLogger::INFO("Shaders finish");
}

void XShader::Register(Object* object)
{
    // The branches end with the catch-all, so an object of another class lands in `s_Other` and is
    // not lost.
    const Class& kind = object->classRecord();
    if (kind.Is(ClassOf<Shader>()))
        Add(s_Shaders, object, "");
    else if (kind.Is(ClassOf<Material>()))
        Add(s_Materials, object, "s_Materials ");
    else if (kind.Is(ClassOf<Texture>()))
        Add(s_Textures, object, "s_Textures ");
    else
        Add(s_Other, object, "s_Other ");
}

Shader* XShader::GetShader(const std::string& name)
{
    Shader* shader = Find(s_Shaders, name);
    // Leaves with the shader if it is known, and with null if there is no name or no bundle to
    // search.
    if (shader || name.empty() || !s_AssetBundle)
        return shader;
    // The map goes from asset to shader name, so the way back is a search through its values.
    // "X_Shader/B_Scene/Light BlinnPhong" leads to "scene-lit-blinnphong.shader".
    auto at = std::find_if(s_IgnoreInit.begin(), s_IgnoreInit.end(),
                           [&](const auto& entry) { return entry.second == name; });
    if (at == s_IgnoreInit.end())
        return nullptr;
    shader = s_AssetBundle->Load<Shader>(at->first);
    // Stored under the name that was asked for, not the object's own, so the next call finds it in
    // the map. A failed load stores nothing and is tried again.
    if (shader)
        s_Shaders[name] = shader;
    return shader;
}

Material* XShader::GetMaterial(const std::string& name)
{
    return Find(s_Materials, name);
}

Texture* XShader::GetTexture(const std::string& name)
{
    return Find(s_Textures, name);
}

Object* XShader::GetOther(const std::string& name)
{
    return Find(s_Other, name);
}
