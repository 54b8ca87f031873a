#include "client/assets/XAssetBundle.h"

#include "engine/objects/Register.h"

using namespace AssetManagement;

REGISTER(XAssetBundle, Counted) {}

void XAssetBundle::UnLoad(bool unloadAllLoadedObjects)
{
    if (bundle)
        bundle->Unload(unloadAllLoadedObjects);
    bundle = nullptr;
    bundleName.clear();
    referenceCount = 1;
    stream = nullptr;
}
