/*
 * Builds bundles and objects for tests: files are handed to a BundleWriter and come out as bytes,
 * which can be opened in memory, and JSON text is read into an object tree. Failures are reported
 * with EXPECT, which doesn't leave the function, so the bundle helpers go on to return an empty
 * string or null and the caller must cope with that.
 */
#include "tests/support/Bundles.h"

#include "engine/assets/AssetReferences.h"
#include "engine/assets/BundleWriter.h"
#include "engine/assets/ContentFiles.h"
#include "engine/assets/OrphanedAssets.h"
#include "engine/assets/TreeFile.h"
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

std::string ContentBundle(const std::string& name)
{
    BundleWriter writer;
    // The path is relative, so the tests must run from the folder that holds tests/content.
    auto files = ContentFiles::Find("tests/content", name + '/');
    EXPECT_TRUE(files) << files.error();
    if (files)
        for (const ContentFileName& file : *files)
            writer.AddFile(name, file.name, "tests/content/" + file.path);
    Result<std::string> bytes = writer.Write(name);
    EXPECT_TRUE(bytes) << bytes.error();
    return bytes ? *bytes : std::string();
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
    OrphanedAssets::Add({root});
    return root;
}

SceneObject* ObjectFromJson(const std::string& text, const std::string& name)
{
    Ref<SceneObject> original = TemplateFromJson(text, name);
    SceneObject* object = Instantiate(original);
    // The original was needed just for copying; destroyed at once, it leaves the copy alone in the
    // test. The copy then gets the plain name, whatever Instantiate called it.
    DestroyNow(original);
    object->setName(name);
    return object;
}
