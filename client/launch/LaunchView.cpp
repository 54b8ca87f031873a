#include "client/launch/LaunchView.h"

#include "client/assets/AssetConvertManager.h"
#include "client/core/EngineExtension.h"
#include "client/core/XFileUtility.h"
#include "client/core/XLogger.h"
#include "client/launch/DefaultLoaderGUI.h"

LaunchView LaunchView::Open(const std::string& assetName, std::string_view caller, Transform* parent)
{
    auto warn = [&](std::string_view reason) { XLogger::WARNING_Format("{0}::Load . {1}", caller, reason); };
    const std::string file =
        AssetManagement::AssetConvertManager::Instance()->GetStreamingAssetsRecord(assetName);
    std::string error;
    Ref<Bundle> bundle;
    if (DefaultLoaderGUI::isEnterGame) // before the update check, a downloaded view may be another server's
        bundle = XFileUtility::ReadPersistentAssetBundle(file, error);
    if (!bundle)
        bundle = XFileUtility::ReadStreamingAssetBundleEx(file, error);
    if (!bundle)
    {
        warn(error);
        return {};
    }
    if (bundle->names().empty())
    {
        warn("包内没有资源 ");
        bundle->Unload(true);
        return {};
    }
    auto* original = dynamic_cast<SceneObject*>(bundle->Load(bundle->names().front()));
    if (!original)
    {
        warn("包内资源格式异常 SceneObject");
        bundle->Unload(true);
        return {};
    }
    return {Instantiate(original, parent), bundle};
}

Object* LaunchView::Get(std::string_view path, const Class& kind) const
{
    if (Object* found = EngineExtension::FindComponent(*object->transform(), &kind, path))
        return found;
    throw std::runtime_error(Format("{0} has no {1} at \"{2}\"", object->name(), kind.name(), path));
}

void LaunchView::Close(bool withObjects)
{
    DestroyNow(object);
    if (bundle)
        bundle->Unload(withObjects);
    *this = {};
}
