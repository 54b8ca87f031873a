#pragma once

#include "engine/assets/AssetRequest.h"
#include "engine/io/Bytes.h"
#include "engine/io/Result.h"

class BundleFile;

/// An open bundle of assets. It stays open until it is unloaded or nobody refers to it any more; in the latter
/// case its objects live on as run-time assets.
///
/// Names ignore case and may leave out the extension. While an asset is loaded, every load gives the same
/// object; one that `DestroyNow` has ended is read anew.
class Bundle : public Counted
{
    REGISTERED(Bundle)

public:
    /// How every bundle file starts.
    static const std::string_view c_signature;

    /// With a checksum other than 0, only a file of exactly that content opens.
    static Result<Ref<Bundle>> Open(const std::string& file, std::uint32_t checksum = 0);
    static Result<Ref<Bundle>> OpenBytes(std::string bytes);
    static Ref<BundleRequest> OpenAsync(std::string file, std::uint32_t checksum = 0);
    static Ref<BundleRequest> OpenBytesAsync(std::string bytes);
    /// The last opened one of those with that path inside.
    static Bundle* FindOpen(std::string_view path);
    static Bundle* Of(const BundleFile& file);
    static std::vector<Ref<Bundle>> AllOpen();

    explicit Bundle(std::shared_ptr<BundleFile> file);
    ~Bundle() override;

    /// The bundle's own path, whatever the file is called.
    const std::string& path() const;
    bool isOpen() const { return m_file != nullptr; }
    /// In packing order, in lower case, with extensions.
    const std::vector<std::string>& names() const;
    /// It holds scenes and nothing else.
    bool isScenes() const;
    /// As authored, for `Scenes::Load`.
    std::vector<std::string> scenePaths() const;

    bool Contains(std::string_view name, const Class& kind = ClassOf<Object>()) const;
    /// None when there is no such asset of that kind.
    Object* Load(std::string_view name, const Class& kind = ClassOf<Object>());
    template <class T>
    T* Load(std::string_view name)
    {
        return static_cast<T*>(Load(name, ClassOf<T>()));
    }
    std::vector<Ref<Object>> LoadAll(const Class& kind = ClassOf<Object>());
    Ref<AssetRequest> LoadAsync(std::string_view name, const Class& kind = ClassOf<Object>());
    Ref<AssetRequest> LoadAllAsync(const Class& kind = ClassOf<Object>());

    /// Closes it. With the objects, every reference to them reads as none at once; copies of templates stay.
    /// Without, they live on until nobody refers to them. Requests that still run end with none.
    void Unload(bool withObjects);

    /// The name of an asset that this bundle has loaded; empty for any other object.
    std::string NameOf(const Counted& object) const;

private:
    struct Loaded
    {
        std::vector<Ref<Object>> objects;
        bool isReady = false; ///< false while they are being made
    };

    /// The place in the index; -1 when there is none of that kind.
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
    std::vector<const Class*> m_classes;           ///< those of the index; none for unknown ones
    std::vector<std::shared_ptr<Loaded>> m_loaded; ///< by place in the index
};
