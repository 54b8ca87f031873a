#pragma once

#include "engine/assets/References.h"
#include "engine/objects/Object.h"

/// One content file on its way into a bundle, or one asset on its way out of it.
struct AssetFile
{
    std::string name;                               ///< of the file, as authored, with its extension
    std::string bytes;                              ///< as authored when packed, as packed when read
    std::shared_ptr<const nlohmann::json> settings; ///< the file beside it, "icon.png.json"; none without
    std::shared_ptr<References> references;         ///< to other assets, for a JsonReader; main thread only

    /// The file name without folders and extension.
    std::string objectName() const;

    /// The settings as the kind's record; what is left out keeps its default.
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

/// What one asset gives. Asked for by type, the first object that fits answers; without a type, the first.
using AssetObjects = std::vector<Ref<Object>>;
/// Makes the objects, on the main thread. What refers back to them finds those already in the list.
using AssetMaker = std::function<void(AssetObjects& made)>;

/// A kind of asset: what its content files are called, and how they become packed bytes and then objects.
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
    const Type* settings = nullptr; ///< a registered value type; without one there is no file beside

    /// Turns the content file into what the bundle holds. Left out, it goes in as it is.
    std::function<std::string(const AssetFile&)> pack;

    /// Decodes packed bytes, on any thread.
    std::function<AssetMaker(AssetFile)> read;

    /// Gives the content file of a live object, for bundles that are written from objects.
    std::function<std::string(const Object&, References&)> save;
};

namespace AssetKinds
{
bool Add(AssetKind kind);

/// A record: its content file is a JSON object with the class's content fields, references included.
bool AddRecord(std::string extension, const Class& (*record)());
template <class T>
bool Add(std::string extension)
{
    return AddRecord(std::move(extension), &ClassOf<T>);
}

/// By a file's extension; none when it is no asset.
const AssetKind* Find(std::string_view fileName);
} // namespace AssetKinds
