#pragma once

#include "engine/assets/Bundle.h"
#include "engine/objects/SceneObject.h"

/// A content file: its name, its text, and the JSON file beside it.
struct ContentFile
{
    std::string name;
    std::string content;
    std::string settings = {};
};

/// Opens a bundle of these files, in memory. What is wrong with them fails the test.
Ref<Bundle> OpenBundle(const std::vector<ContentFile>& files, const std::string& path = "test");
/// Its bytes, for a file or a server.
std::string BundleBytes(const std::vector<ContentFile>& files, const std::string& path = "test");

/// A bundle with the files of tests/content/NAME, as a package or a content server would have it.
std::string ContentBundle(const std::string& name);

/// A template from its text form. Assets are those of all open bundles.
Ref<SceneObject> TemplateFromJson(const std::string& text, const std::string& name = "Template");
/// The same, placed in the active scene.
SceneObject* ObjectFromJson(const std::string& text, const std::string& name = "Object");
