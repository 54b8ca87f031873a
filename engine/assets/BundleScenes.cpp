// Scenes from open scene bundles, by path or plain name.

#include "engine/assets/AssetNames.h"
#include "engine/assets/Bundle.h"
#include "engine/assets/SceneFile.h"

namespace
{
// Holds the request that reads the scene file. Ready is polled until the request is done, then
// `error` tells whether it gave an asset, and Make builds the objects.
class BundleScene : public SceneContent
{
public:
    explicit BundleScene(Ref<AssetRequest> request) : m_request(std::move(request)) {}

    bool Ready(float& progress) override
    {
        progress = m_request->progress();
        return m_request->done();
    }
    std::string error() const override { return m_request->asset() ? "" : "The scene cannot be read"; }
    std::vector<Ref<SceneObject>> Make(Scene& scene) override
    {
        auto* file = static_cast<SceneFile*>(m_request->asset());
        scene.setName(file->name()); // whatever case it was asked for in
        std::vector<Ref<SceneObject>> roots = file->Make(scene);
        // The scene file comes from the request, so this must follow its last use, and Make can
        // run once.
        m_request = nullptr; // with all that was read ahead for it
        return roots;
    }

private:
    Ref<AssetRequest> m_request;
};

// For "levels/cave.scene" the names "levels/cave.scene", "levels/cave" and "cave" match. Without a
// slash `rfind` gives npos, and adding 1 wraps to 0, so the whole stem is compared.
bool IsSceneCalled(std::string_view path, std::string_view name)
{
    std::string_view stem = WithoutExtension(path);
    return path == name || stem == name || stem.substr(stem.rfind('/') + 1) == name;
}

bool AddSource()
{
    Scenes::AddSource(
        [](const std::string& name) -> Ref<SceneContent>
        {
            std::string wanted = LowerCase(name);
            for (const Ref<Bundle>& bundle : Bundle::AllOpen())
                if (bundle->isScenes())
                    for (const std::string& path : bundle->names())
                        if (path.ends_with(".scene") && IsSceneCalled(path, wanted))
                            return New<BundleScene>(bundle->LoadAsync(path, ClassOf<SceneFile>()));
            return nullptr;
        });
    return true;
}
// Its initialization registers the source while the program starts.
const bool s_added = AddSource();
} // namespace
