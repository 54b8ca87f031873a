// uses engine/assets
// What a bundle's size, a template and a full manifest cost.

#include "bench/Measure.h"
#include "engine/assets/Bundle.h"
#include "engine/assets/BundleWriter.h"
#include "engine/assets/JsonRecord.h"
#include "engine/assets/TextAsset.h"
#include "engine/io/Files.h"
#include "engine/objects/Frame.h"
#include "engine/objects/Register.h"
#include "engine/objects/SceneObject.h"

#include <nlohmann/json.hpp>

class Widget : public Component
{
    REGISTERED(Widget)

public:
    float size = 1;
    std::string text;
    Ref<Widget> next;
};

REGISTER(Widget, Component)
{
    c.Field<&Widget::size>("size");
    c.Field<&Widget::text>("text");
    c.Field<&Widget::next>("next");
}

class Manifest : public Asset
{
    REGISTERED(Manifest)

public:
    std::vector<std::string> names;
    std::vector<int> indices;
};

REGISTER(Manifest, Asset)
{
    c.Field<&Manifest::names>("names");
    c.Field<&Manifest::indices>("indices");
}

namespace
{
Ref<Bundle> BundleOf(int count)
{
    BundleWriter writer;
    for (int i = 0; i < count; ++i)
        writer.Add("bench", "some_asset_" + std::to_string(i) + ".txt", std::string(1000, 'x'));
    std::string file = std::filesystem::temp_directory_path() / ("virad-bench-" + std::to_string(count));
    if (Result<void> written = Files::Write(file, *writer.Write("bench")); !written)
        throw std::runtime_error(written.error());
    Ref<Bundle> bundle = *Bundle::Open(file);
    (void)Files::Delete(file);
    return bundle;
}

void Loads()
{
    Ref<Bundle> small = BundleOf(100), large = BundleOf(10'000);
    auto load = [](Ref<Bundle> bundle, int count)
    {
        return [bundle, count, i = 0]() mutable
        {
            // As many different ones of each, or the processor's cache would decide.
            i = (i + 1) % 100;
            if (i == 0)
                Frame::Run(0); // frees what has ended
            DestroyNow(bundle->Load("some_asset_" + std::to_string(i * (count / 100))));
        };
    };
    Report("one asset out of 10,000, against one out of 100", Ratio(load(large, 10'000), load(small, 100)),
           1.5);
}

void Templates()
{
    nlohmann::json root = {{"children", nlohmann::json::array()}};
    for (int i = 0; i < 50; ++i)
        root["children"].push_back({{"name", "item" + std::to_string(i)},
                                    {"components",
                                     {{{"type", "Widget"},
                                       {"fields",
                                        {{"size", i},
                                         {"text", "a text"},
                                         {"next", {{"ref", "item" + std::to_string(49 - i)}}}}}}}}});
    BundleWriter writer;
    writer.Add("bench", "a.prefab", root.dump());
    std::string bytes = *writer.Write("bench");
    Ref<SceneObject> original = (*Bundle::OpenBytes(bytes))->Load<SceneObject>("a");
    std::string text = root.dump();
    Report("opening a bundle and loading a template of 50 objects, against parsing its text",
           Ratio(
               [&]
               {
                   Ref<Bundle> bundle = *Bundle::OpenBytes(bytes);
                   bundle->Load("a");
                   bundle->Unload(true);
               },
               [&] { nlohmann::json parsed = nlohmann::json::parse(text); }),
           5);
}

void Manifests()
{
    auto manifest = New<Manifest>();
    for (int i = 0; i < 100'000; ++i)
    {
        manifest->names.push_back("some_folder_some_asset_" + std::to_string(i) + ".prefab");
        manifest->indices.push_back(i % 10'000);
    }
    std::string text = ToJson(*manifest);
    Report("a manifest of 100,000 assets, against parsing its text",
           Ratio([&] { (void)*FromJson<Manifest>(text); },
                 [&] { nlohmann::json parsed = nlohmann::json::parse(text); }),
           3);
}
} // namespace

int main()
{
    Loads();
    Templates();
    Manifests();
    return Verdict();
}
