/*
 * Encodes short films on the spot, plays them with a VideoPlayer frame by frame and checks events,
 * clock, pictures and sound. The fixture's callbacks add each event to one string, so a single
 * comparison covers both order and number, and tests clear it before a new run. A film has to be
 * written before its address is set, since that is what makes the player open it. Pictures are
 * told apart by colour and sound by loudness. Damaged files are also read directly, without a
 * player, and the web tests run their own servers.
 */
#include "engine/assets/AssetKinds.h"
#include "engine/io/Files.h"
#include "engine/io/Threads.h"
#include "engine/io/WebTransfer.h"
#include "engine/media/Sound.h"
#include "engine/media/VideoFile.h"
#include "engine/media/VideoPlayer.h"
#include "tests/engine/media/Clicks.h"
#include "tests/engine/rendering/GlFixture.h"
#include "tests/support/ScratchFolder.h"
#include "tools/server/Authority.h"
#include "tools/server/WebServer.h"
#include "tools/studio/Encoder.h"

namespace
{
/// Red above, blue below, with a tone beside them.
std::string MakeVideo(int pictures, float soundLength = 1)
{
    Film film{.pictures = pictures};
    film.paint = [](int, std::span<Color32> pixels)
    {
        // Rows run from the bottom up, so the first half is the lower one and gets the blue.
        std::ranges::fill(pixels.first(pixels.size() / 2), Color32{0, 0, 255});
        std::ranges::fill(pixels.subspan(pixels.size() / 2), Color32{255, 0, 0});
    };
    // The sound lasts as long as the pictures times soundLength, so 1.3 leaves a tail without
    // pictures. The sine moves by at most 0.5 * 0.06 = 0.03 between samples, and the click tests
    // can therefore take anything from 0.05 up as a click.
    for (int i = 0; i < int(float(pictures * Encoder::c_rate / Film::c_rate) * soundLength); ++i)
        film.sound.push_back(0.5f * std::sin(float(i) * 0.06f));
    return Encoder::Video(film);
}

float Loudest()
{
    // A sine keeps passing through zero, so a single sample says little. The peak of the whole
    // frame tells whether a tone is there.
    float loudest = 0;
    for (float sample : Sound::mixed())
        loudest = std::max(loudest, std::abs(sample));
    return loudest;
}
} // namespace

// Gives each test a player without a source and a film of 25 pictures, which lasts one second.
// Each event ends with a space, so the strings can simply be joined and compared.
class VideoTest : public FrameTest
{
protected:
    void SetUp() override
    {
        FrameTest::SetUp();
        path = folder / "short.mp4";
        ASSERT_TRUE(Files::Write(path, MakeVideo(25)));
        player = SceneObject::Make("player")->AddComponent<VideoPlayer>();
        player->onPrepared.Add([this](VideoPlayer*) { events += "prepared "; });
        player->onStarted.Add([this](VideoPlayer*) { events += "started "; });
        player->onEndReached.Add([this](VideoPlayer*) { events += "end "; });
        player->onError.Add(
            [this](VideoPlayer*, const std::string& text)
            {
                events += "error ";
                error = text;
            });
    }

    ScratchFolder folder;
    std::string path;
    VideoPlayer* player = nullptr;
    std::string events;
    std::string error;
};

TEST_F(VideoTest, StartsByItselfOnceItHasASource)
{
    // The film has to keep to real time: at a tenth of the speed it would not come to its end
    // within these steps.
    Clock::setTimeScale(0.1);
    player->setAddress(path);
    EXPECT_EQ(events, "") << "events come with a frame";
    Steps(3);
    EXPECT_EQ(events, "prepared started ");
    EXPECT_EQ(player->width(), 64);
    EXPECT_EQ(player->height(), 48);
    EXPECT_NEAR(player->length(), 1, 0.1);
    ASSERT_TRUE(player->picture());
    EXPECT_GT(player->picture()->GetPixel(32, 40).r, 0.5f) << "red above";
    EXPECT_GT(player->picture()->GetPixel(32, 8).b, 0.5f) << "blue below";
    // Setting the address it already has must not start the film again. The events below still
    // show a single start.
    player->setAddress(path);
    Steps(45);
    EXPECT_TRUE(player->playing());
    // 48 frames of 0.02 seconds have passed since the address was set, or 0.96 seconds, less a
    // little for opening the file.
    EXPECT_NEAR(player->time(), 0.94, 0.03);
    Steps(6);
    EXPECT_EQ(events, "prepared started end ");
    EXPECT_FALSE(player->playing());

    player->loop = true;
    // Switching the player off and on begins a new run, with "prepared" and "started" again. 160
    // frames are 3.2 seconds, enough for three ends of a film of one second.
    player->setEnabled(false);
    player->setEnabled(true);
    events.clear();
    Steps(160);
    EXPECT_EQ(events, "prepared started end end end ");
}

TEST_F(VideoTest, SoundStaysWithItsPicture)
{
    // A tone from the middle on, which lasts longer than the pictures.
    Film film{.pictures = 50};
    film.paint = [](int, std::span<Color32> pixels) { std::ranges::fill(pixels, Color32{9, 9, 9}); };
    // 2.1 seconds of sound go with 2 seconds of pictures, and the tone begins after 1 second. If
    // rounds went by the sound, the tone would slip by 0.1 seconds each time.
    for (int i = 0; i < 21 * Encoder::c_rate / 10; ++i)
        film.sound.push_back(i < Encoder::c_rate ? 0 : 0.5f * std::sin(float(i) * 0.06f));
    ASSERT_TRUE(Files::Write(path, Encoder::Video(film)));
    player->loop = true;
    player->setAddress(path);
    const auto timeOfTone = [&]
    {
        // Leaves the tone of the current round behind first, then waits for the next one. The
        // bound of 1.9 ends the wait when no tone comes, so the test fails on the time and does
        // not hang.
        while (player->time() > 0.5 || Loudest() > 0.2f)
            Step();
        while (Loudest() < 0.2f && player->time() < 1.9)
            Step();
        return player->time();
    };
    // One picture lasts 0.04 seconds, so the tone may be off by no more than about that.
    EXPECT_NEAR(timeOfTone(), 1, 0.041);
    Steps(20 * 100);
    EXPECT_NEAR(timeOfTone(), 1, 0.041) << "after twenty rounds";
    while (player->time() > 0.5)
        Step();
    // The sound gets 0.35 seconds ahead without a frame for the pictures. The two have to be
    // together again by the time the tone comes.
    Sound::Advance(0.35, [] {}); // what a device plays beyond the frame that halts
    EXPECT_NEAR(timeOfTone(), 1, 0.041);
}

TEST_F(VideoTest, LoopsAreHeardWithoutAGapOrAClick)
{
    player->loop = true;
    for (const float soundLength : {1.0f, 1.3f})
        for (const float step : {0.016f, 0.1f})
        {
            SCOPED_TRACE(testing::Message() << soundLength << ", " << step);
            ASSERT_TRUE(Files::Write(path, MakeVideo(25, soundLength)));
            // Setting the same address again would not open the rewritten file, so another one has
            // to come between.
            player->setAddress("");
            player->setAddress(path);
            events.clear();
            float last = 0, jump = 0;
            int quiet = 0, longest = 0;
            for (float time = 0; time < 5.5f; time += step)
            {
                Step(step);
                // Called before the start is skipped, so that `last` is up to date when the checks
                // begin.
                const float largest = LargestJump(last);
                if (time < 0.5f)
                    continue;
                jump = std::max(jump, largest);
                for (std::size_t i = 0; i < Sound::mixed().size(); i += 2)
                {
                    // Counts on from frame to frame, so a gap across a border is measured whole.
                    // The sine itself stays below 0.2 for about 14 samples at each crossing, far
                    // less than the 5 milliseconds allowed.
                    quiet = std::abs(Sound::mixed()[i]) < 0.2f ? quiet + 1 : 0;
                    longest = std::max(longest, quiet);
                }
            }
            EXPECT_EQ(events, "prepared started end end end end end ");
            EXPECT_LT(longest, Encoder::c_rate / 200) << "samples of silence";
            EXPECT_LT(jump, 0.05f);
        }
}

TEST_F(VideoTest, EachLoopBeginsWithTheFirstPicture)
{
    // Each picture is lighter than the one before.
    Film film{.bFrames = 2};
    film.paint = [](int picture, std::span<Color32> pixels)
    {
        const auto grey = std::uint8_t(picture * 10);
        std::ranges::fill(pixels, Color32{grey, grey, grey});
    };
    player->loop = true;
    for (const char* container : {"mp4", "mpegts", "mpeg", "matroska"})
    {
        film.container = container;
        ASSERT_TRUE(Files::Write(path, Encoder::Video(film)));
        player->setAddress("");
        player->setAddress(path);
        events.clear();
        for (int loop = 0; loop < 3; ++loop)
        {
            const std::string before = events;
            int steps = 0;
            // "end " has four characters, so one more event is enough to go on; in the first round
            // that is "prepared ". The limit of 100 steps turns a film that does not loop into a
            // failure.
            while (events.size() < before.size() + 4 && ++steps < 100)
                Step();
            ASSERT_TRUE(player->picture()) << container << ": " << error;
            // Picture 2 has a grey of 20 / 255 = 0.08 and picture 3 one of 0.12, so a start that
            // is more than two pictures late fails.
            EXPECT_LT(player->picture()->GetPixel(32, 24).r, 0.1f) << container << ", loop " << loop;
        }
    }
}

TEST_F(VideoTest, ALoopMayBeOrderedOrCalledOffShortlyBeforeTheEnd)
{
    // The sound goes on for a quarter of a second after the pictures, and the first picture alone
    // is white. Anything taken from the tail or from another round can thus be heard or seen.
    Film film{.sound = std::vector<float>(Encoder::c_rate * 5 / 4, 0.5f)};
    film.paint = [](int picture, std::span<Color32> pixels) {
        std::ranges::fill(pixels, picture == 0 ? Color32{255, 255, 255} : Color32{0, 0, 0});
    };
    ASSERT_TRUE(Files::Write(path, Encoder::Video(film)));
    player->loop = true;
    player->setAddress(path);
    Steps(45);
    // 45 frames are 0.9 seconds, so a player that reads ahead may already hold the start of the
    // next round. Neither its white picture nor its sound may come out now.
    player->loop = false;
    Steps(20);
    EXPECT_EQ(events, "prepared started end ");
    EXPECT_FALSE(player->playing());
    EXPECT_NEAR(player->time(), 1, 0.001);
    EXPECT_LT(player->picture()->GetPixel(9, 9).r, 0.1f) << "the last picture stays";
    EXPECT_LT(Loudest(), 0.01f);

    player->Play();
    Steps(45);
    // The opposite case: the loop is asked for when the end is near. 75 frames since Play() are
    // 1.5 seconds, which is about 0.5 into the second round, and that round brings no new
    // "prepared".
    player->loop = true;
    Steps(30);
    EXPECT_EQ(events, "prepared started end prepared started end ");
    EXPECT_NEAR(player->time(), 0.48, 0.05);
    EXPECT_TRUE(player->playing());
}

TEST_F(VideoTest, WaitsForPlayWhereScriptsCallIt)
{
    player->playOnActivation = false;
    player->Prepare();
    // Without a source this call does nothing and is not remembered either: once the address is
    // set, three more frames bring no event.
    player->Play();
    EXPECT_FALSE(player->playing()) << "without a source";
    player->setAddress("file://" + path);
    Steps(3);
    EXPECT_EQ(events, "");
    player->Prepare();
    Steps(5);
    EXPECT_EQ(events, "prepared ");
    EXPECT_LT(Loudest(), 0.01f);
    player->Play();
    Steps(10);
    EXPECT_GT(Loudest(), 0.3f);
    player->Pause();
    double time = player->time();
    Steps(10);
    // Compared exactly, since a paused film must not move at all.
    EXPECT_EQ(player->time(), time);
    EXPECT_LT(Loudest(), 0.01f);
    // Silence by volume differs from a pause: the clock has to go on. Playing on after a pause
    // brings no second "started" either.
    player->SetVolume(0, 0);
    player->Play();
    Steps(10);
    EXPECT_LT(Loudest(), 0.01f);
    EXPECT_GT(player->time(), time);
    EXPECT_EQ(events, "prepared started ");
    player->sceneObject()->SetActive(false);
    EXPECT_FALSE(player->playing());
    EXPECT_EQ(player->time(), 0);
}

TEST_F(VideoTest, ItsSoundNeverClicks)
{
    ASSERT_TRUE(Files::Write(path, MakeVideo(200)));
    player->dropsFrames = true;
    player->setAddress(path);
    Steps(20);
    float last = 0;
    // Called for its effect on `last`, which has to hold the end of the current frame before the
    // first case acts.
    LargestJump(last);
    // Each case goes on from the state that the one before left, so "played on" has to follow
    // "paused". With 30 frames each they take 2.4 seconds, well within the film's 8.
    const std::pair<const char*, std::function<void()>> cases[] = {
        {"paused", [&] { player->Pause(); }},
        {"played on", [&] { player->Play(); }},
        {"waits for its pictures",
         [&]
         {
             Sound::Advance(0.2, [] {});
             // These samples are replaced by the next step, so `last` has to be brought up to date
             // here.
             LargestJump(last);
         }},
        {"skips some", [] { Sound::Advance(-0.05, [] {}); }}};
    for (const auto& [name, act] : cases)
    {
        act();
        for (int i = 0; i < 30; ++i)
        {
            Step();
            EXPECT_LT(LargestJump(last), 0.05f) << name << ", after " << i << " frames";
        }
    }
    EXPECT_GT(Loudest(), 0.3f);
}

TEST_F(VideoTest, DrawsIntoATextureOrBehindACamera)
{
    Ref<RenderTexture> texture = New<RenderTexture>(128, 72);
    auto* camera = SceneObject::Make("camera")->AddComponent<Camera>();
    player->targetTexture = texture;
    player->setTargetCamera(camera);
    player->setAddress(path);
    Steps(20);
    EXPECT_GT(texture->writes, 5u);
    // 20 frames are 0.4 seconds, or about 10 pictures at 25 a second. Drawing in each frame would
    // come close to 20 writes.
    EXPECT_LT(texture->writes, 15u) << "only new pictures are drawn";
    EXPECT_TRUE(camera->backdrop);
    EXPECT_EQ(camera->backdrop, player->picture());
    player->setTargetCamera(nullptr);
    EXPECT_FALSE(camera->backdrop);
}

using VideoPictureTest = GlTest;

TEST_F(VideoPictureTest, ShowsUprightOnAWallAndBehindTheScene)
{
    ScratchFolder folder;
    ASSERT_TRUE(Files::Write(folder / "short.mp4", MakeVideo(25)));
    auto* player = SceneObject::Make("player")->AddComponent<VideoPlayer>();
    player->targetTexture = New<RenderTexture>(128, 72);
    player->setAddress(folder / "short.mp4");
    // White light from everywhere leaves the picture's colours on the lit wall as they are, so
    // they can be compared directly.
    Environment::current().ambientLight = c_white;
    MeshRenderer* wall = AddWall({-4, 3, 0}, Lit());
    wall->sharedMaterial()->setMainTexture(player->targetTexture);
    Steps(5);
    Look("video-on-a-wall");
    EXPECT_TRUE(ShowsAt({-4, 3.5f, 0}, {255, 0, 0}));
    EXPECT_TRUE(ShowsAt({-4, 2.5f, 0}, {0, 0, 255}));

    camera->clearMode = CameraClear::Skybox;
    Environment::current().skybox = New<Material>(Shader::Find("Skybox/Panorama"));
    player->setTargetCamera(camera);
    Look("video-behind");
    // Heights count from the bottom here: 195 is near the top, where the picture is red, and 5 is
    // in its blue half.
    EXPECT_TRUE(Shows(315, 195, {255, 0, 0})) << "in place of the sky";
    EXPECT_TRUE(Shows(5, 5, {0, 0, 255}));
    EXPECT_TRUE(ShowsAt({-4, 2.5f, 0}, {0, 0, 255})) << "the wall is before it";
}

TEST_F(VideoTest, ReadsColoursInTheRangeThatTheFileNames)
{
    for (auto [range, grey] : {std::pair("LIMITED", 19), {"FULL", 32}})
    {
        std::string file = folder / (range + std::string(".y4m"));
        // A 16 by 16 picture in 4:2:0 has 256 bytes of brightness and two colour planes of 64
        // each, where 128 means no colour. In the limited range, 32 becomes (32 - 16) * 255 / 219,
        // about 19; in the full range it stays 32.
        ASSERT_TRUE(Files::Write(file, "YUV4MPEG2 W16 H16 F25:1 C420 XCOLORRANGE=" + std::string(range) +
                                           "\nFRAME\n" + std::string(256, 32) + std::string(128, char(128))));
        player->setAddress(file);
        Steps(2);
        ASSERT_TRUE(player->picture()) << error;
        EXPECT_NEAR(player->picture()->pixels()[0].g, grey, 2) << range;
    }
}

TEST_F(VideoTest, AFileOpensNoOthers)
{
    const std::string list = folder / "list.mp4";
    // A playlist under a video's name, which points to a film that does play. An error can
    // therefore only mean that the player did not follow it.
    ASSERT_TRUE(
        Files::Write(list, "#EXTM3U\n#EXT-X-TARGETDURATION:2\n#EXTINF:1,\n" + path + "\n#EXT-X-ENDLIST\n"));
    player->setAddress(list);
    Steps(3);
    EXPECT_FALSE(player->picture());
    EXPECT_EQ(events, "error ");
}

TEST_F(VideoTest, WhatIsNoVideoGivesAReason)
{
    std::string bytes = *Files::ReadBytes(path);
    std::string sound = folder / "text.mp4";
    ASSERT_TRUE(Files::Write(sound, std::string("no video at all")));
    std::string cut = folder / "cut.mp4";
    ASSERT_TRUE(Files::Write(cut, bytes.substr(0, bytes.size() / 2)));
    for (const std::string& address :
         {std::string(folder / "missing.mp4"), sound, cut, std::string("concat:a|b"), std::string("/")})
    {
        // Cleared for each address, so that exactly one error has to come from each, and with a
        // text of its own.
        events.clear();
        error.clear();
        player->setAddress(address);
        Steps(3);
        EXPECT_EQ(events, "error ") << address;
        EXPECT_NE(error, "") << address;
        EXPECT_FALSE(player->playing());
    }
    // A good address has to work again after all those failures. The error then comes in the
    // middle of playing, which is another way than failing to open.
    player->setAddress(path);
    Steps(3);
    player->InjectError("the disk has gone");
    Step();
    EXPECT_EQ(error, "the disk has gone");
}

TEST_F(VideoTest, DamageInsideNeitherCrashesNorHangs)
{
    const std::string bytes = *Files::ReadBytes(path);
    std::atomic<bool> stop = false;
    // The step grows with the file, so that at most 300 places, spread over its whole length, are
    // tried.
    for (std::size_t at = 0; at < bytes.size(); at += 1 + bytes.size() / 300)
    {
        std::string damaged = bytes;
        damaged[at] = char(~damaged[at]);
        auto file = VideoFile::Open({.address = {}, .bytes = std::make_shared<std::string>(damaged)}, stop);
        // Opening has to give either a file or a reason, never both and never neither.
        EXPECT_NE(bool(file), !file.error().empty());
        int parts = 0;
        // Ends at the last part or at the first error. Damage that makes the reader go on without
        // end runs into the limit of 100 and fails the check below.
        for (bool more = bool(file); more && ++parts < 100;)
        {
            Result<VideoPart> part = (*file)->Read(0.25);
            more = part && !part->isLast;
        }
        EXPECT_LT(parts, 100) << at;
    }
}

TEST_F(VideoTest, ClipsComeOutOfContent)
{
    AssetObjects made;
    const AssetKind* kind = AssetKinds::Find("intro.mp4");
    kind->read({.name = "intro.mp4", .bytes = *Files::ReadBytes(path)})(made);
    auto* clip = dynamic_cast<VideoClip*>(made.at(0).get());
    EXPECT_EQ(clip->width(), 64);
    EXPECT_NEAR(clip->length(), 1, 0.1);
    player->setClip(clip);
    Steps(55);
    EXPECT_EQ(events, "prepared started end ");
    // Bytes that are no video are refused by read() itself, before the function that adds the
    // objects is called.
    EXPECT_THROW(kind->read({.name = "intro.mp4", .bytes = "nothing"}), std::runtime_error);
}

TEST_F(VideoTest, PlaysFromTheWeb)
{
    WebServer server;
    server.AddFolder("/", folder.path());
    auto wait = [&](const std::string& event)
    {
        auto end = std::chrono::steady_clock::now() + std::chrono::seconds(20);
        // The transfer takes real time, so the limit goes by the steady clock, and the short sleep
        // gives other threads a chance to run. An event that is already in the string ends the
        // wait at once, so clear it before waiting for the same one again.
        while (events.find(event) == std::string::npos && std::chrono::steady_clock::now() < end)
        {
            Step();
            std::this_thread::sleep_for(std::chrono::milliseconds(2));
        }
    };
    player->setAddress(server.address() + "/short.mp4");
    wait("end");
    EXPECT_EQ(events, "prepared started end ");
    player->setAddress(server.address() + "/missing.mp4");
    wait("error");
    EXPECT_THAT(error, testing::HasSubstr("404"));

    const Authority unknown;
    WebServer stranger(0, &unknown);
    stranger.AddFolder("/", folder.path());
    events.clear();
    player->setAddress(stranger.address() + "/short.mp4");
    wait("error");
    EXPECT_EQ(events, "error ") << "nobody vouches for its certificate";
    ASSERT_TRUE(unknown.WriteCertificate(folder / "ca.pem"));
    // From here on the same server is accepted, so the earlier error came from its certificate and
    // not from the film.
    ASSERT_TRUE(WebTransfer::SetCertificateAuthority(folder / "ca.pem"));
    player->setAddress("");
    Step();
    events.clear();
    player->setAddress(stranger.address() + "/short.mp4");
    wait("end");
    EXPECT_EQ(events, "prepared started end ") << error;
    stranger.Add("/led.mp4",
                 [&](const HttpRequest&)
                 {
                     // This redirect leads from the server with a certificate to the one without,
                     // which must be refused although the film is there.
                     const std::string open = server.address() + "/short.mp4";
                     return HttpReply{.status = 302, .headers = {{"Location", open}}};
                 });
    player->setAddress(stranger.address() + "/led.mp4");
    wait("error");
    EXPECT_THAT(error, testing::HasSubstr("leads to"));
    // Also when a step on the way is open, where anybody could name the next one.
    const auto lead = [&](WebServer& from, const std::string& path, const std::string& to)
    {
        from.Add(path,
                 [to](const HttpRequest&) {
                     return HttpReply{.status = 302, .headers = {{"Location", to}}};
                 });
    };
    lead(server, "/step.mp4", stranger.address() + "/short.mp4");
    // This way starts and ends at the server with a certificate, but its middle step is open, so
    // checking the last address alone would let it through. The redirect of /secret.mp4 stays on
    // that server and has to work.
    lead(stranger, "/open.mp4", server.address() + "/step.mp4");
    lead(stranger, "/secret.mp4", stranger.address() + "/short.mp4");
    error.clear();
    events.clear();
    player->setAddress(stranger.address() + "/open.mp4");
    wait("error");
    EXPECT_THAT(error, testing::HasSubstr("leads to"));
    events.clear();
    player->setAddress(stranger.address() + "/secret.mp4");
    wait("end");
    EXPECT_EQ(events, "prepared started end ") << error;

    // The transfer stalls half way and would keep its thread busy. Disabling the player has to
    // call it off, or Finish() would wait for it.
    server.SetFault("/", {.stallAt = 500});
    player->setAddress(server.address() + "/short.mp4");
    Steps(5);
    player->setEnabled(false);
    auto start = std::chrono::steady_clock::now();
    Threads::Finish();
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(5)) << "nobody waits for it";
}
