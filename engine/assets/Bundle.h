#pragma once

#include "engine/assets/AssetRequest.h"
#include "engine/io/Bytes.h"
#include "engine/io/Result.h"

class BundleFile;

/// Open bundle of assets. It stays open until it is unloaded or no references to it are left; in the latter
/// case its objects live on as run-time assets.
///
/// Names ignore case and may leave out the extension. While an asset is loaded, every load returns the same
/// object; after `DestroyNow` it is read again.
class Bundle : public Counted
{
    REGISTERED(Bundle)

public:
    /// First bytes of every bundle file.
    static const std::string_view c_signature;

    /// Opens a bundle. With a checksum other than 0, the content must match it.
    static Result<Ref<Bundle>> Open(const std::string& file, std::uint32_t checksum = 0);
    static Result<Ref<Bundle>> OpenBytes(std::string bytes);
    static Ref<BundleRequest> OpenAsync(std::string file, std::uint32_t checksum = 0);
    static Ref<BundleRequest> OpenBytesAsync(std::string bytes);
    /// Finds the open bundle with that path inside, the last opened one of several.
    static Bundle* FindOpen(std::string_view path);
    static Bundle* Of(const BundleFile& file);
    static std::vector<Ref<Bundle>> AllOpen();

    explicit Bundle(std::shared_ptr<BundleFile> file);
    ~Bundle() override;

    /// Path stored in the bundle, whatever the file is called.
    const std::string& path() const;
    bool isOpen() const { return m_file != nullptr; }
    /// Names of the assets in packing order, in lower case, with extensions.
    const std::vector<std::string>& names() const;
    /// Whether it holds scenes, and then nothing else.
    bool isScenes() const;
    /// Paths of its scenes for `Scenes::Load`, in their original case.
    std::vector<std::string> scenePaths() const;

    bool Contains(std::string_view name, const Class& kind = ClassOf<Object>()) const;
    /// Loads an asset; null when there is none of that name and kind.
    Object* Load(std::string_view name, const Class& kind = ClassOf<Object>());
    template <class T>
    T* Load(std::string_view name)
    {
        return static_cast<T*>(Load(name, ClassOf<T>()));
    }
    std::vector<Ref<Object>> LoadAll(const Class& kind = ClassOf<Object>());
    Ref<AssetRequest> LoadAsync(std::string_view name, const Class& kind = ClassOf<Object>());

    /// Closes it. With the objects, every reference to them reads as null at once; copies of templates stay.
    /// Without, they live as long as references to them. Requests in progress end with null.
    void Unload(bool withObjects);

    /// Name of an asset that this bundle has loaded; empty for any other object.
    std::string NameOf(const Counted& object) const;

private:
    struct Loaded
    {
        std::vector<Ref<Object>> objects;
        bool isReady = false; ///< false while the objects are created
    };

    /// Index of the asset; -1 when there is none of that name and kind.
    int Find(std::string_view name, const Class& kind) const;
    std::vector<int> FindAll(const Class& kind) const;
    bool Gives(int asset, const Class& kind) const;
    Object* FindLoaded(int asset, const Class& kind) const;
    Object* Obtain(int asset, const Class& kind);
    void Make(int asset);
    Ref<AssetRequest> Request(std::vector<int> assets, const Class& kind, std::string_view name);

    using Opening = std::function<Result<std::shared_ptr<BundleFile>>(std::atomic<float>& progress)>;
    static Ref<BundleRequest> Request(const std::string& name, Opening open);

    std::shared_ptr<BundleFile> m_file;
    std::vector<const Class*> m_classes;           ///< by index in the file's list; null for unknown names
    std::vector<std::shared_ptr<Loaded>> m_loaded; ///< by index of the asset
};
