#pragma once

#include "engine/assets/Bundle.h"
#include "engine/objects/Component.h"
#include "engine/objects/State.h"
#include "engine/rendering/materials/Material.h"
#include "engine/rendering/materials/Shader.h"
#include "engine/rendering/textures/Texture.h"

namespace AssetManagement
{
class XAssetBundle;
}

/// Loads the bundle of shaders and other shared objects once, keeps it, and finds what is in it by name.
class XShader : public Component
{
    REGISTERED(XShader)

public:
    /// The grey character shader.
    static constexpr const char* SHADER_NAME_GREY = "X_Shader/C_Charactar/Grey";

    static inline State<bool> isInitSuccessful = false;
    static inline State<Action<>> onShaderInitFinish; ///< once, when all is there
    /// Assets that wait until `GetShader` is first asked for the shader of that name.
    static State<std::map<std::string, std::string>> s_IgnoreInit;

    // Null for an unknown name.
    static Shader* GetShader(const std::string& name);
    static Material* GetMaterial(const std::string& name);
    static Texture* GetTexture(const std::string& name);
    static Object* GetOther(const std::string& name);

    Ref<Routine> LoadShaders();
    float progress = 0;

protected:
    void Start() override;
    void Update() override;

private:
    static Ref<Routine> RegisterAll(Ref<AssetManagement::XAssetBundle> bundle);
    static void Register(Object* object);

    static inline State<std::unordered_map<std::string, Ref<Shader>>> s_Shaders;
    static inline State<std::unordered_map<std::string, Ref<Material>>> s_Materials;
    static inline State<std::unordered_map<std::string, Ref<Texture>>> s_Textures;
    static inline State<std::unordered_map<std::string, Ref<Object>>> s_Other;
    static inline State<Ref<Bundle>> s_AssetBundle;
};
