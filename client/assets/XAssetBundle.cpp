/*
 * Unloads the bundle before it closes the stream; a second call finds null and unloads nothing.
 */
#include "client/assets/XAssetBundle.h"

#include "engine/objects/Register.h"

using namespace AssetManagement;

REGISTER(XAssetBundle, Counted) {}

void XAssetBundle::UnLoad(bool unloadAllLoadedObjects)
{
    if (Bundle)
        Bundle->Unload(unloadAllLoadedObjects);
    Bundle = nullptr;
    BundleName.clear();
    ReferenceCount = 1;
    ABStream = nullptr;
}
