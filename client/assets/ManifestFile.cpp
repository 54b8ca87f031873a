// The content file of a manifest, "NAME.manifest": the record's fields as JSON. In its bundle it takes a form that is
// ready at once, since a full game has a hundred thousand assets and the player waits for it at every start.

#include "client/assets/XAssetManifest.h"
#include "engine/assets/AssetKinds.h"
#include "engine/assets/JsonRecord.h"

[[maybe_unused]] static const bool s_kind =
    AssetKinds::Add({.extensions = {".manifest"},
                     .gives = {&ClassOf<XAssetManifest>},
                     .pack =
                         [](const AssetFile& file)
                     {
                         Result<Ref<XAssetManifest>> manifest = FromJson<XAssetManifest>(file.bytes);
                         if (!manifest)
                             throw std::invalid_argument(manifest.error());
                         return (*manifest)->ToBytes();
                     },
                     .read = [](AssetFile file) -> AssetMaker
                     {
                         return [bytes = std::move(file.bytes)](AssetObjects& made)
                         {
                             Ref<XAssetManifest> manifest = New<XAssetManifest>();
                             manifest->FromBytes(bytes);
                             made.push_back(manifest);
                         };
                     }});
