#include "tests/support/Bundles.h"

#include "engine/assets/AssetReferences.h"
#include "engine/assets/BundleWriter.h"
#include "engine/assets/ContentFiles.h"
#include "engine/assets/KeptAssets.h"
#include "engine/assets/TreeFile.h"
#include "engine/io/Files.h"
#include "engine/io/Json.h"

#include <gtest/gtest.h>
#include <nlohmann/json.hpp>

std::string BundleBytes(const std::vector<ContentFile>& files, const std::string& path)
{
    BundleWriter writer;
    for (const ContentFile& file : files)
        writer.Add(path, file.name, file.content, file.settings);
    Result<std::string> bytes = writer.Write(path);
    EXPECT_TRUE(bytes) << bytes.error();
    return bytes ? *bytes : std::string();
}

Ref<Bundle> OpenBundle(const std::vector<ContentFile>& files, const std::string& path)
{
    Result<Ref<Bundle>> bundle = Bundle::OpenBytes(BundleBytes(files, path));
    EXPECT_TRUE(bundle) << bundle.error();
    return bundle ? *bundle : nullptr;
}

static std::string PackFiles(const std::string& path, const std::string& content,
                             const std::vector<std::string>& entries)
{
    BundleWriter writer;
    for (const std::string& entry : entries)
    {
        auto files = ContentFiles::Find(content, entry);
        EXPECT_TRUE(files) << files.error();
        if (files)
            for (const ContentFileName& file : *files)
                writer.AddFile(path, file.name, content + '/' + file.path);
    }
    Result<std::string> bytes = writer.Write(path);
    EXPECT_TRUE(bytes) << bytes.error();
    return bytes ? *bytes : std::string();
}

std::string ContentBundle(const std::string& name)
{
    return PackFiles(name, "tests/content", {name + '/'});
}

std::string DemoBundle(const std::string& path)
{
    nlohmann::json plan = nlohmann::json::parse(*Files::ReadText("content/bundles.json"));
    return PackFiles(path, "content", plan["bundles"][path]["files"]);
}

Ref<SceneObject> TemplateFromJson(const std::string& text, const std::string& name)
{
    Result<nlohmann::json> json = ParseJson(text);
    EXPECT_TRUE(json) << json.error();
    if (!json)
        return nullptr;
    AssetReferences assets;
    TreeReader reader(&assets);
    Ref<SceneObject> root = reader.Add(*json, name);
    reader.SetFields();
    KeptAssets::Add({root});
    return root;
}

SceneObject* ObjectFromJson(const std::string& text, const std::string& name)
{
    Ref<SceneObject> original = TemplateFromJson(text, name);
    SceneObject* object = Instantiate(original);
    DestroyNow(original);
    object->setName(name);
    return object;
}
