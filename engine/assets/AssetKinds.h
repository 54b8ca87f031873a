#pragma once

#include "engine/assets/References.h"
#include "engine/objects/Object.h"

/// Content file while it is packed, or packed asset while it is read.
struct AssetFile
{
    std::string name;                               ///< name of the content file with its extension
    std::string bytes;                              ///< of the content file when packing, packed when reading
    std::shared_ptr<const nlohmann::json> settings; ///< from a file such as "icon.png.json"; null without one
    std::shared_ptr<References> references;         ///< to other assets, for a JsonReader; main thread only

    /// File name without folders and extension.
    std::string objectName() const;

    /// Settings as a record; missing fields keep their defaults.
    template <class T>
    T Settings() const
    {
        T value{};
        ReadSettings(TypeOf<T>(), &value);
        return value;
    }

private:
    void ReadSettings(const Type& type, void* to) const;
};

/// Objects of one asset. A request by type gets the first object that fits, one without a type the first.
using AssetObjects = std::vector<Ref<Object>>;
/// Creates the objects, on the main thread. References back to the asset find those already in the list.
using AssetMaker = std::function<void(AssetObjects& made)>;

/// Type of asset: the extensions of its content files, and the functions that pack and read them.
/// Register it in a static initialiser of the folder that owns the classes:
///
///     static const bool s_kinds = AssetKinds::Add<Material>(".mat") &&
///                                 AssetKinds::Add({.extensions = {".png", ".jpg"},
///                                                  .gives = {&ClassOf<Texture>, &ClassOf<Sprite>},
///                                                  .settings = &TypeOf<PictureSettings>(),
///                                                  .read = &ReadPicture});
///
/// Whatever fails in these functions ends them with an exception that says why.
struct AssetKind
{
    std::vector<std::string> extensions; ///< with the dot, in lower case
    std::vector<const Class& (*)()> gives;
    const Type* settings = nullptr; ///< type record of the settings; null when there is no file of settings

    /// Converts the content file for the bundle. Left out, the file is stored as it is.
    std::function<std::string(const AssetFile&)> pack;

    /// Decodes packed bytes, on any thread.
    std::function<AssetMaker(AssetFile)> read;

    /// Writes the content file of a live object, for bundles that are made from objects.
    std::function<std::string(const Object&, References&)> save;
};

namespace AssetKinds
{
bool Add(AssetKind kind);

/// Adds a kind for records: its content file is a JSON object with the class's content fields.
bool AddRecord(std::string extension, const Class& (*record)());
template <class T>
bool Add(std::string extension)
{
    return AddRecord(std::move(extension), &ClassOf<T>);
}

/// Finds the kind of a file by its extension; null when it is no asset.
const AssetKind* Find(std::string_view fileName);
} // namespace AssetKinds
