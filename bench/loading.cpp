// uses engine/rendering
// A scene with large pictures that loads beside a running game, as the next place of a player does.

#include "bench/Measure.h"
#include "engine/assets/Bundle.h"
#include "engine/assets/BundleWriter.h"
#include "engine/io/LocalRead.h"
#include "engine/io/OrThrow.h"
#include "engine/objects/Frame.h"
#include "engine/objects/Scene.h"
#include "engine/rendering/renderers/MeshRenderer.h"
#include "engine/rendering/textures/Picture.h"

#include <cstdio>
#include <thread>

namespace
{
// Draws one grainy picture, packs it forty times into bundles held in memory, and loads a scene
// that shows them all while frames go on at their usual pace. Three rounds repeat the load and,
// beside it, the plain decoding of the same picture forty times. The lowest of each measure is
// reported, so that a busy moment of the machine counts less. Drawing and packing happen once
// before the rounds and are in none of the times.
constexpr int c_pictures = 40, c_side = 1024;
constexpr double c_frame = 1.0 / 60;

/// Soft colours with some grain, which takes as long to decode as a painted one.
std::string Painting()
{
    std::vector<Color32> pixels(c_side * c_side);
    for (int i = 0; i < c_side * c_side; ++i)
    {
        // The grain is 0 to 7: at x = 1, y = 0 it is 7919 >> 3 = 989, and 989 & 7 = 5. The largest
        // values are 204 + 7 for red and green and 2046 / 9 = 227 for blue, so no colour overflows
        // its byte.
        const int x = i % c_side, y = i / c_side, grain = (x * 7919 ^ y * 104729) >> 3 & 7;
        pixels[i] = {std::uint8_t(x / 5 + grain), std::uint8_t(y / 5 + grain), std::uint8_t((x + y) / 9),
                     255};
    }
    return Pictures::EncodePng(c_side, c_side, pixels);
}

/// Each picture on a thing of its own.
std::pair<std::string, std::string> Pack(const std::string& painting)
{
    BundleWriter writer;
    std::string things;
    writer.Add("art", "wall.shader", R"({"program": "lit"})");
    for (int i = 0; i < c_pictures; ++i)
    {
        const std::string name = std::to_string(i);
        writer.Add("art", name + ".png", painting);
        writer.Add("art", name + ".mat",
                   R"({"shader": {"asset": "wall.shader"}, "textures": {"_MainTex": {"asset": ")" + name +
                       R"(.png"}}})");
        things += std::string(i ? "," : "") +
                  R"({"components": [{"type": "MeshFilter"}, {"type": "MeshRenderer",
            "fields": {"materials": [{"asset": ")" +
                  name + R"(.mat"}]}}]})";
    }
    // The scene names materials that lie in the other bundle, so it needs both of them open.
    writer.Add("places", "hall.scene", R"({"objects": [)" + things + "]}");
    std::string art = OrThrow(writer.Write("art"));
    return {std::move(art), OrThrow(writer.Write("places"))};
}

struct Load
{
    double longest = 0; ///< of its frames, in seconds of the game's own thread
    double all = 0;     ///< seconds of all threads
};

Load Enter(const std::pair<std::string, std::string>& bundles)
{
    // Opened before the clock starts, so that only the load itself and its frames are counted.
    const Ref<Bundle> art = *Bundle::OpenBytes(bundles.first), places = *Bundle::OpenBytes(bundles.second);
    Load load;
    const double start = ProgramSeconds();
    const Ref<SceneOperation> loading = Scenes::Load("hall");
    auto next = std::chrono::steady_clock::now();
    // Nothing is counted down before the load is done. The frame after which it is first seen done
    // takes 3 to 2, and two more follow.
    for (int left = 3; left > 0; left -= loading->done()) // what was loaded is drawn too
    {
        // Waits for a point in time, not for a span: after a frame of 10 ms the wait is about 6.7
        // ms, so the pace holds.
        std::this_thread::sleep_until(next += std::chrono::microseconds(std::int64_t(c_frame * 1e6)));
        const double before = ThreadSeconds();
        Frame::Run(c_frame);
        load.longest = std::max(load.longest, ThreadSeconds() - before);
    }
    load.all = ProgramSeconds() - start;
    int shown = 0;
    // A picture counts when it has the full width, so a load that ended without them cannot pass
    // as a fast one.
    for (const Ref<SceneObject>& root : loading->scene()->rootObjects())
        shown += root->GetComponent<MeshRenderer>()->sharedMaterial()->mainTexture()->width() == c_side;
    if (shown != c_pictures)
        throw std::logic_error("Not all pictures are there");
    art->Unload(true);
    places->Unload(true);
    return load;
}
} // namespace

int main()
{
    LocalRead::SetDeterministic(false); // as in a window
    const std::string painting = Painting();
    const auto bundles = Pack(painting);
    Load best{1e9, 1e9};
    double decoding = 1e9;
    for (int round = 0; round < 3; ++round)
    {
        const Load load = Enter(bundles);
        // Each minimum stands alone, so the two may come from different rounds.
        best = {std::min(best.longest, load.longest), std::min(best.all, load.all)};
        const double before = ThreadSeconds();
        for (int i = 0; i < c_pictures; ++i)
            (void)*Pictures::Decode(painting);
        decoding = std::min(decoding, ThreadSeconds() - before);
    }
    std::printf("  longest frame %.1f ms; %.0f ms of all threads, %.0f ms to decode the pictures\n",
                best.longest * 1e3, best.all * 1e3, decoding * 1e3);
    // A longest frame of 8 ms gives 0.8 here.
    Report("the longest frame while 40 pictures of 1024 x 1024 load, against 10 ms", best.longest / 0.01, 1);
    Report("the whole load, against decoding its pictures", best.all / decoding, 3);
    return Verdict();
}
