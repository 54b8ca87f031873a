/*
 * Lets a test put bundles of assets into the package and load from them. Offer records which
 * bundle holds a file, writes the bundle to where the options look for built-in ones, and only
 * then initializes the asset manager with these options.
 */
#pragma once

#include "client/assets/AssetManager.h"
#include "client/assets/DefaultAssetLoaderOptions.h"
#include "tests/client/ClientFixture.h"
#include "tests/support/Bundles.h"

/// A client whose package has bundles of assets, which are loaded by their file names.
class PackageAssetsTest : public ClientTest
{
protected:
    void Offer(const std::vector<ContentFile>& files, const std::string& bundle = "test")
    {
        // emplace keeps the first entry, so a file name offered again stays with its earlier
        // bundle.
        for (const ContentFile& file : files)
            options->bundles.emplace(file.name, bundle);
        WriteFile(options->GetBuildinAssetPath(bundle), BundleBytes(files, bundle));
        AssetManagement::AssetManager::Instance()->Initialize(options);
    }

private:
    struct Options : AssetManagement::DefaultAssetLoaderOptions
    {
        std::map<std::string, std::string> bundles; ///< by their assets

        std::string GetAssetBundleName(const std::string& name) const override
        {
            const auto at = bundles.find(name);
            return at == bundles.end() ? std::string() : at->second;
        }
        bool IsEditorLoad(const std::string&) const override { return false; }
        bool ContainsAsset(const std::string& name) const override { return bundles.contains(name); }
    };
    // Shared by the calls of Offer in a test, so what was offered before remains known.
    Ref<Options> options = New<Options>();
};
