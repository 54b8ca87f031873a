#pragma once

#include "client/assets/AssetManager.h"
#include "client/assets/DefaultAssetLoaderOptions.h"
#include "tests/client/ClientFixture.h"
#include "tests/support/Bundles.h"

/// A client whose package has one bundle of assets, which are loaded by their file names.
class PackageAssetsTest : public ClientTest
{
protected:
    void Offer(const std::vector<ContentFile>& files)
    {
        auto options = New<Options>();
        for (const ContentFile& file : files)
            options->names.insert(file.name);
        WriteFile(options->GetBuildinAssetPath("test"), BundleBytes(files, "test"));
        AssetManagement::AssetManager::Instance()->Initialize(options);
    }

private:
    struct Options : AssetManagement::DefaultAssetLoaderOptions
    {
        std::set<std::string> names;

        std::string GetAssetBundleName(const std::string& name) const override
        {
            return names.contains(name) ? "test" : "";
        }
        bool IsEditorLoad(const std::string&) const override { return false; }
        bool ContainsAsset(const std::string& name) const override { return names.contains(name); }
    };
};
