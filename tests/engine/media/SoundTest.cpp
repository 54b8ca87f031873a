/*
 * Plays sounds frame by frame and judges them by the samples in the last frame's mix, then covers
 * sound files, recording and scripts. Most tests give the fixture's source a constant tone, step
 * some frames and look at the last left and right sample, so a gain can be read straight from the
 * level. Encoded sounds are ramps instead, where the level tells the position. As the mix covers
 * one frame, a click has to be looked for after each step, with the last sample carried over to
 * the next.
 */
#include "engine/media/Sound.h"

#include "engine/assets/AssetKinds.h"
#include "engine/assets/WebRequest.h"
#include "engine/device/Application.h"
#include "engine/io/Files.h"
#include "engine/media/AudioListener.h"
#include "engine/media/AudioSource.h"
#include "engine/media/Microphone.h"
#include "engine/media/SoundStream.h"
#include "engine/media/Voice.h"
#include "tests/engine/media/Clicks.h"
#include "tests/support/Bundles.h"
#include "tests/support/Fixture.h"
#include "tests/support/ScratchFolder.h"

#include <sndfile.h>

namespace
{
// One constant level throughout, so any change that is heard comes from gain, fading or placement.
// Samples are interleaved: half a second in stereo takes 0.5 * c_rate frames of two values each.
Ref<AudioClip> Tone(double seconds, int channels = 1, float level = 0.25f)
{
    SoundSamples sound{channels, Sound::c_rate, {}};
    sound.samples.assign(std::size_t(seconds * Sound::c_rate) * std::size_t(channels), level);
    return New<AudioClip>("tone", std::move(sound));
}

/// A ramp from 0 to 1 as a file of the given kind.
std::string Encoded(int format, int channels, int seconds = 1)
{
    ScratchFolder folder;
    std::string path = folder / "sound";
    SF_INFO info{.frames = 0, .samplerate = 8000, .channels = channels, .format = format};
    SNDFILE* file = sf_open(path.c_str(), SFM_WRITE, &info);
    // The ramp spans the whole file, so a value is the fraction of the length at which it stands:
    // in 20 seconds of sound, 0.25 comes after 5 seconds. With two channels, neighbours in a frame
    // differ by a single step of the ramp.
    std::vector<float> ramp(std::size_t(8000 * channels * seconds));
    for (std::size_t i = 0; i < ramp.size(); ++i)
        ramp[i] = float(i) / float(ramp.size());
    // This call counts values and not frames, so the size of the whole vector is right for stereo
    // too.
    sf_write_float(file, ramp.data(), sf_count_t(ramp.size()));
    // Closing completes the header and writes out what the encoder still holds, so it has to come
    // before the bytes are read back.
    sf_close(file);
    return *Files::ReadBytes(path);
}
} // namespace

/// The sound-file library forgets a little memory when an OGG header is damaged.
extern "C" const char* __lsan_default_suppressions()
{
    // LeakSanitizer looks this function up by its plain C name and drops leaks whose call stack
    // has a function that matches the pattern.
    return "leak:vorbis_info_init";
}

class SoundTest : public FrameTest
{
protected:
    void SetUp() override
    {
        FrameTest::SetUp();
        source = SceneObject::Make("source")->AddComponent<AudioSource>();
    }

    /// How loud the last frame ended, left and right.
    static std::pair<float, float> Heard()
    {
        // Left and right alternate, so the last two values are the last moment heard. An empty mix
        // counts as silence.
        std::span<const float> mixed = Sound::mixed();
        return mixed.size() < 2 ? std::pair(0.0f, 0.0f) : std::pair(mixed[mixed.size() - 2], mixed.back());
    }

    AudioSource* source = nullptr;
};

// Frame counts in these tests fit frames of 0.02 seconds, unless a step names its own length. The
// time scale of 0.1 stays on throughout: if sounds followed it, neither the delay nor the tone
// would be over within these steps.
TEST_F(SoundTest, PlayingTellsWhenASoundIsOver)
{
    source->Play();
    EXPECT_FALSE(source->playing()) << "without a clip";

    source->setClip(Tone(1));
    Clock::setTimeScale(0.1);
    source->Play(0.1);
    Steps(3);
    EXPECT_TRUE(source->playing()) << "during the delay";
    EXPECT_EQ(Heard().first, 0);
    source->Pause();
    EXPECT_FALSE(source->playing());
    // Ten frames are 0.2 seconds, more than the whole delay of 0.1. The silence after Resume()
    // shows that they did not count: 3 frames before the pause and 2 after it just make up the
    // delay.
    Steps(10);
    source->Resume();
    Steps(2);
    EXPECT_EQ(Heard().first, 0) << "the rest of the delay counts";
    Steps(3);
    EXPECT_GT(Heard().first, 0.1f);
    source->Pause();
    Steps(100);
    EXPECT_FALSE(source->playing());
    source->Resume();
    // About 3 frames of the tone were played before the pause, so 45 more make 0.96 seconds and
    // the next 5 pass its end.
    Steps(45);
    EXPECT_TRUE(source->playing());
    Steps(5);
    EXPECT_FALSE(source->playing()) << "a second has passed, whatever the time scale";
    EXPECT_TRUE(source->clip());
}

TEST_F(SoundTest, WhatEndsASound)
{
    // Deactivating comes last because the other cases need an active object to play on. The lines
    // after the loop switch it on again.
    const std::pair<const char*, std::function<void()>> cases[] = {
        {"stopped", [&] { source->Stop(); }},
        {"clip replaced", [&] { source->setClip(Tone(2)); }},
        {"clip cleared", [&] { source->setClip(nullptr); }},
        {"deactivated", [&] { source->sceneObject()->SetActive(false); }}};
    for (const auto& [name, end] : cases)
    {
        source->setClip(Tone(1));
        source->loop = true;
        source->Play();
        // After 60 frames, or 1.2 seconds, the clip has gone round once and the one-shot still
        // runs, so each case has to end both. Together they reach 0.5, well above the 0.2 asked
        // for below.
        source->PlayOnce(Tone(5));
        Steps(60);
        EXPECT_TRUE(source->playing()) << name;
        end();
        EXPECT_FALSE(source->playing()) << name;
        // No frame has passed since end(), so this is still the last sample before the cut. A hard
        // stop would show as a jump of more than 0.2 in the next frame.
        float last = Heard().first;
        ASSERT_GT(last, 0.2f);
        Step();
        EXPECT_LT(LargestJump(last), 0.01f) << name << ": it clicks";
        Steps(3);
        EXPECT_EQ(Heard().first, 0) << name;
    }
    source->Play();
    source->playOnActivation = true;
    // Replacing the clip ends whatever plays, as tested above, so what runs after activation was
    // started by playOnActivation.
    source->setClip(Tone(1));
    source->sceneObject()->SetActive(true);
    EXPECT_TRUE(source->playing());
}

TEST_F(SoundTest, GoesSilentAndComesBackWithoutAClick)
{
    AssetObjects made;
    AssetKinds::Find("a.wav")->read(
        {.name = "a.wav", .bytes = Encoded(SF_FORMAT_WAV | SF_FORMAT_PCM_16, 1, 20)})(made);
    // The first clip is held as samples, the second is long enough to be decoded while it plays,
    // and both have to fade alike. After 100 frames the ramp has reached 2 / 20 = 0.1 and the tone
    // stands at 0.25, so both pass the check for 0.05.
    const Ref<AudioClip> clips[] = {Tone(4), dynamic_cast<AudioClip*>(made.at(0).get())};
    const std::tuple<const char*, std::function<void()>, std::function<void()>> cases[] = {
        {"paused", [&] { source->Pause(); }, [&] { source->Resume(); }},
        {"in the background", [] { Application::SetPaused(true); }, [] { Application::SetPaused(false); }}};
    for (const Ref<AudioClip>& clip : clips)
        for (const auto& [name, pause, resume] : cases)
        {
            source->setClip(clip);
            source->Play();
            Steps(100);
            const float before = Heard().first;
            ASSERT_GT(before, 0.05f);
            float last = before, largest = 0;
            const auto listen = [&](int frames)
            {
                for (; frames > 0; --frames)
                {
                    // Listening after each single step, with `last` kept between them, also
                    // catches a jump at the border of two frames.
                    Step();
                    largest = std::max(largest, LargestJump(last));
                }
            };
            pause();
            listen(5);
            EXPECT_EQ(last, 0) << name;
            resume();
            listen(2);
            // Two frames have to bring back a third of the level, and four more all of it. On the
            // ramp, 0.02 is 0.4 seconds of sound, so this also shows that it went on from where it
            // was.
            EXPECT_GT(last, before / 3) << name << ": at once";
            listen(4);
            EXPECT_NEAR(last, before, 0.02f) << name;
            pause();
            // With no frame in between, the sound is resumed before its fade-out has been heard.
            resume();
            listen(5);
            EXPECT_LT(largest, 0.01f) << clip->name() << ' ' << name << ": it clicks";
        }
    source->setClip(Tone(2));
    source->Play();
    Steps(20);
    float last = Heard().first;
    source->spatialBlend = 1;
    Steps(1);
    EXPECT_LT(LargestJump(last), 0.02f) << "it goes on in space";
}

TEST_F(SoundTest, OneShotsAddUp)
{
    // Volumes above 1 are not cut off: 0.1 * 3 + 0.1 * 0.5 = 0.35. After 30 frames the half-second
    // sound is over and 0.05 remains; after 55 the other one is over too.
    source->PlayOnce(Tone(0.5, 2, 0.1f), 3);
    source->PlayOnce(Tone(1, 2, 0.1f), 0.5f);
    Steps(10);
    EXPECT_NEAR(Heard().first, 0.35f, 0.01f);
    Steps(20);
    EXPECT_NEAR(Heard().first, 0.05f, 0.01f);
    EXPECT_TRUE(source->playing());
    Steps(25);
    EXPECT_FALSE(source->playing());

    Ref<AudioClip> quiet = Tone(0.5, 2, 0.001f);
    // 500 sounds at 0.001 add up to 0.5. The tolerance of 0.01 leaves room for about ten missing
    // ones, so a low limit on voices would show.
    for (int i = 0; i < 500; ++i)
        source->PlayOnce(quiet);
    Steps(3);
    EXPECT_NEAR(Heard().first, 0.5f, 0.01f) << "a crowd";
}

TEST_F(SoundTest, PlacesSoundsAroundTheOldestListener)
{
    auto* ear = SceneObject::Make("ear")->AddComponent<AudioListener>();
    SceneObject::Make("second ear")->AddComponent<AudioListener>();
    ear->transform()->setPosition({100, 0, 0});
    source->spatialBlend = 1;
    source->minDistance = 2;
    source->maxDistance = 10;
    source->setClip(Tone(100, 2));
    source->Play();

    // Logarithmic gain is minDistance / distance, held between the two distances: 2 / 4 = 0.5, and
    // 20 counts as 10, which gives 0.2. Linear gain falls from 1 at 2 to 0 at 10, so 6 gives (10 -
    // 6) / (10 - 2) = 0.5.
    const std::tuple<float, RollOff, float> gains[] = {
        {1, RollOff::Logarithmic, 1}, {4, RollOff::Logarithmic, 0.5f}, {20, RollOff::Logarithmic, 0.2f},
        {2, RollOff::Linear, 1},      {6, RollOff::Linear, 0.5f},      {20, RollOff::Linear, 0}};
    for (auto [distance, rollOff, gain] : gains)
    {
        source->rollOff = rollOff;
        source->transform()->setPosition({100 + distance, 0, 0});
        EXPECT_FLOAT_EQ(source->gain(), gain) << distance;
        Steps(3);
        if (gain > 0)
            EXPECT_GT(Heard().second, 2 * Heard().first) << "it is on the right";
        else
            EXPECT_NEAR(Heard().second, 0, 1e-4);
    }
    source->transform()->setPosition({101, 0, 0});
    // Half a turn about the upward axis swaps left and right for the listener, while the source
    // stays where it is.
    ear->transform()->setRotation(glm::angleAxis(glm::pi<float>(), Vector3(0, 1, 0)));
    Steps(3);
    EXPECT_GT(Heard().first, 2 * Heard().second) << "on the left once the listener has turned round";
    source->spatialBlend = 0;
    Steps(3);
    EXPECT_NEAR(Heard().first, 0.25f, 0.01f);
    EXPECT_NEAR(Heard().second, 0.25f, 0.01f);
}

TEST_F(SoundTest, MixerVolumesMultiplyDownTheTree)
{
    const AssetKind* kind = AssetKinds::Find("game.mixer");
    AssetObjects made;
    kind->read({.name = "game.mixer", .bytes = R"({"master": {"parameter": "All", "groups": [
                    {"name": "Music", "volume": -20, "groups": [{"name": "Fight"}]},
                    {"name": "Voice", "parameter": "Talk"}]}, "parameters": {"Wind": 3}})"})(made);
    auto& mixer = dynamic_cast<AudioMixer&>(*made.at(0));
    std::vector<std::string> names;
    // Find() gives the named group first and then all below it, each branch down to its end before
    // the next. Code that wants the group itself can therefore take element 0. Names have to match
    // whole, so "Mas" finds nothing.
    for (const Ref<MixerGroup>& group : mixer.Find("Master"))
        names.push_back(group->name());
    EXPECT_THAT(names, testing::ElementsAre("Master", "Music", "Fight", "Voice"));
    EXPECT_EQ(mixer.Find("Master/Music").size(), 2u);
    EXPECT_TRUE(mixer.Find("Mas").empty());

    source->setClip(Tone(10, 2));
    source->group = mixer.Find("Master/Music/Fight").at(0);
    source->Play();
    // Volumes are in decibels: 6.0206 doubles, Music's -20 leaves a tenth and Fight adds nothing,
    // so 2 * 0.1 = 0.2 of the tone remains.
    EXPECT_TRUE(mixer.SetParameter("All", 6.0206f));
    Steps(3);
    EXPECT_NEAR(Heard().first, 0.25f * 0.2f, 1e-3);
    EXPECT_TRUE(mixer.SetParameter("All", -80));
    Steps(3);
    EXPECT_NEAR(Heard().first, 0, 1e-4);

    // The 7 is a marker: a failed GetParameter() has to leave the variable as it was.
    float value = 7;
    EXPECT_FALSE(mixer.SetParameter("None", 1));
    EXPECT_FALSE(mixer.GetParameter("None", value));
    EXPECT_EQ(value, 7);
    EXPECT_TRUE(mixer.GetParameter("Wind", value));
    EXPECT_EQ(value, 3);
    EXPECT_TRUE(mixer.GetParameter("Talk", value));
    EXPECT_EQ(value, 0);
}

TEST_F(SoundTest, ReadsSoundFilesAndRefusesDamagedOnes)
{
    for (auto [format, channels] : {std::pair(SF_FORMAT_WAV | SF_FORMAT_PCM_16, 1),
                                    {SF_FORMAT_OGG | SF_FORMAT_VORBIS, 2},
                                    {SF_FORMAT_MPEG | SF_FORMAT_MPEG_LAYER_III, 1}})
    {
        std::string bytes = Encoded(format, channels);
        AssetObjects made;
        // All three formats go in under the same .ogg name, so the content has to decide how they
        // are decoded.
        AssetKinds::Find("a/ramp.ogg")->read({.name = "a/ramp.ogg", .bytes = bytes})(made);
        auto& clip = dynamic_cast<AudioClip&>(*made.at(0));
        EXPECT_EQ(clip.name(), "ramp");
        EXPECT_EQ(clip.channels(), channels);
        EXPECT_EQ(clip.rate(), 8000);
        EXPECT_NEAR(clip.length(), 1, 0.2);
        std::vector<float> middle(2);
        // The position counts frames but the result counts values: 2 is one frame of stereo or two
        // of mono. Frame 4000 of 8000 is the middle of the ramp, hence 0.5.
        EXPECT_EQ(clip.Read(middle, 4000), 2);
        EXPECT_NEAR(middle[0], 0.5f, 0.15f);
        EXPECT_EQ(clip.Read(middle, clip.frames()), 0);

        EXPECT_NE(DecodeSound(bytes.substr(0, 20)).error(), "");
        // Whatever is wrong inside, it ends with a sound or a reason.
        for (std::size_t at = 0; at < std::min<std::size_t>(bytes.size(), 200); ++at)
        {
            std::string damaged = bytes;
            damaged[at] = char(~damaged[at]);
            Result<SoundSamples> result = DecodeSound(damaged);
            EXPECT_NE(bool(result), !result.error().empty());
        }
    }
    EXPECT_NE(DecodeSound("").error(), "");

    // A WAV header keeps the rate in bytes 24 to 27, lowest first, so the change below turns 8000
    // into 1879056192.
    std::string wav = Encoded(SF_FORMAT_WAV | SF_FORMAT_PCM_16, 1);
    wav[27] = 0x70; // the highest byte of the rate
    EXPECT_THAT(DecodeSound(wav).error(), testing::HasSubstr("claims to have"));
}

TEST_F(SoundTest, ALongSoundThatIsCutOffHasNothingBeyondItsRealEnd)
{
    std::string bytes = Encoded(SF_FORMAT_MPEG | SF_FORMAT_MPEG_LAYER_III, 1, 20);
    AssetObjects made;
    AssetKinds::Find("a.mp3")->read({.name = "a.mp3", .bytes = bytes.substr(0, bytes.size() / 4)})(made);
    auto& clip = dynamic_cast<AudioClip&>(*made.at(0));
    ASSERT_NEAR(clip.length(), 20, 0.5) << "as its header has it";
    // The position is worked out while the clip still goes by its header, so it lies near 20
    // seconds. The bytes end after about a quarter of that, and Write() must report that nothing
    // was stored.
    EXPECT_EQ(clip.Write(std::vector<float>(100), clip.frames() - 200), 0);
}

TEST_F(SoundTest, ClearingAClipThatWasUnloadedEndsItsSound)
{
    Ref<Bundle> bundle = OpenBundle({{"hum.wav", Encoded(SF_FORMAT_WAV | SF_FORMAT_PCM_16, 1)}});
    source->setClip(bundle->Load<AudioClip>("hum"));
    source->loop = true;
    source->Play();
    Steps(2);
    // The clip goes away while the source still plays it, so setClip(nullptr) has to end the sound
    // without relying on the old clip.
    bundle->Unload(true);
    source->setClip(nullptr);
    EXPECT_FALSE(source->playing());
}

TEST_F(SoundTest, LongSoundsAreDecodedAsTheyPlay)
{
    for (auto [format, channels] :
         {std::pair(SF_FORMAT_WAV | SF_FORMAT_PCM_16, 1), {SF_FORMAT_OGG | SF_FORMAT_VORBIS, 2}})
    {
        AssetObjects made;
        AssetKinds::Find("a.ogg")->read({.name = "a.ogg", .bytes = Encoded(format, channels, 20)})(made);
        auto& clip = dynamic_cast<AudioClip&>(*made.at(0));
        ASSERT_TRUE(clip.Stream());
        EXPECT_EQ(clip.length(), 20);
        source->setClip(&clip);
        source->loop = true;
        source->Play();
        // Fifty steps of 0.1 make 5 of 20 seconds, a quarter of the ramp. The single step of 10
        // seconds then leads to 15, or 0.75.
        Steps(50, 0.1);
        EXPECT_NEAR(Heard().first, 0.25f, 0.02f);
        Step(10);
        EXPECT_NEAR(Heard().first, 0.75f, 0.02f) << "however long a frame lasts";
        source->Pause();
        Step(10);
        source->Resume();
        // The pause does not count, so this leads to 25 seconds, which is 5 seconds into the
        // second round.
        Step(10);
        EXPECT_NEAR(Heard().first, 0.25f, 0.02f) << "from the start again";
        source->loop = false;
        // From 5 seconds, 149 steps lead to 19.9, just before the end, and four more to 20.3.
        Steps(149, 0.1);
        EXPECT_TRUE(source->playing());
        Steps(4, 0.1);
        EXPECT_FALSE(source->playing());

        std::vector<float> middle(2);
        // Frame 80000 at 8000 a second is 10 seconds in, half way up the ramp. Reading also turns
        // the streamed clip into one that holds all its samples.
        EXPECT_EQ(clip.Read(middle, 80000), 2);
        EXPECT_NEAR(middle[0], 0.5f, 0.02f);
        EXPECT_FALSE(clip.Stream()) << "whoever asks for its samples gets them all";
    }
}

TEST_F(SoundTest, ALongSoundHasNoHoleWhenItsFirstFrameLasts)
{
    AssetObjects made;
    const std::string bytes = Encoded(SF_FORMAT_WAV | SF_FORMAT_PCM_16, 1, 20);
    AssetKinds::Find("a.wav")->read({.name = "a.wav", .bytes = bytes})(made);
    Voice voice(&dynamic_cast<AudioClip&>(*made.at(0)), 0);
    bool hasBegun = false;
    for (int i = 0; i < 5 && !hasBegun; ++i)
    {
        // Drives a voice by hand, with half a second of output between Hear() and Feed(), as in a
        // very long frame. It may take some rounds to begin, but the round with the first sound
        // must also end with sound: the ramp keeps rising, so a zero there would be a hole.
        voice.Hear({});
        Sound::Advance(0.5, [] {}); // a device plays on by itself
        voice.Feed();
        hasBegun = std::ranges::any_of(Sound::mixed(), [](float value) { return value > 0; });
    }
    EXPECT_TRUE(hasBegun);
    EXPECT_GT(Heard().first, 0);
}

TEST_F(SoundTest, ContentNamesTheGroupOfASource)
{
    Ref<Bundle> bundle =
        OpenBundle({{"game.mixer", R"({"master": {"groups": [{"name": "Music", "volume": -20}]}})"},
                    {"radio.prefab", R"({"components": [{"type": "AudioSource", "fields":
                                         {"mixer": {"asset": "game.mixer"}, "mixerGroup": "Master/Music"}}]})"}});
    SceneObject* radio = Instantiate(bundle->Load<SceneObject>("radio.prefab"));
    // Both sides are the same group object, so a volume set on the loaded mixer also reaches the
    // source.
    EXPECT_EQ(radio->GetComponent<AudioSource>()->group,
              bundle->Load<AudioMixer>("game.mixer")->Find("Master/Music")[0]);
}

TEST_F(SoundTest, RequestsBringSounds)
{
    ScratchFolder folder;
    ASSERT_TRUE(Files::Write(folder / "message.mp3", Encoded(SF_FORMAT_MPEG | SF_FORMAT_MPEG_LAYER_III, 1)));
    ASSERT_TRUE(Files::Write(folder / "text", std::string("no sound")));
    LuaState::Set("request", WebRequest::Get("file:///" + (folder / "message.mp3"))->Send());
    Ref<WebRequest> text = WebRequest::Get("file:///" + (folder / "text"))->Send();
    Steps(2);
    EXPECT_EQ(Lua("return request.audioClip.rate"), "8000");
    EXPECT_FALSE(AudioClip::Of(*text));
    TakeLog("no sound that can be read");
}

TEST_F(SoundTest, MicrophoneFillsItsClip)
{
    EXPECT_FALSE(Microphone::Start("", false, 1, 100)) << "without a device";
    Microphone::Simulate({"desk", "headset"}, false);
    EXPECT_FALSE(Microphone::Start("", false, 1, 100)) << "without authorization";
    Ref<Waitable> request = Microphone::RequestAuthorization();
    // Advance() is true as long as there is something to wait for. The answer comes with the next
    // frame, not within the request.
    EXPECT_TRUE(request->Advance());
    EXPECT_FALSE(Microphone::isAuthorized());
    Step();
    EXPECT_FALSE(request->Advance());
    EXPECT_TRUE(Microphone::isAuthorized());

    Ref<AudioClip> clip = Microphone::Start("headset", false, 1, 100);
    Microphone::Feed(std::vector<float>(70, 0.5f));
    EXPECT_EQ(Microphone::Position("headset"), 70);
    EXPECT_EQ(Microphone::Position("desk"), 0);
    // The clip holds 1 second at 100 a second. Of the 140 values fed, the first 70 and 30 of the
    // second batch fit, so sample 69 is 0.5 and sample 99 is 0.25.
    Microphone::Feed(std::vector<float>(70, 0.25f));
    EXPECT_EQ(Microphone::Position("headset"), 100) << "stays at the length";
    EXPECT_EQ(clip->frames(), 100);
    EXPECT_EQ(clip->samples()[69], 0.5f);
    EXPECT_EQ(clip->samples()[99], 0.25f);
    Microphone::End("headset");
    EXPECT_EQ(Microphone::Position("headset"), 0);

    clip = Microphone::Start("", true, 1, 100);
    // In a looping recording 130 values fill the 100 frames and go on to position 30.
    Microphone::Feed(std::vector<float>(130, 1.0f));
    EXPECT_EQ(Microphone::Position("desk"), 30) << "begins anew";
}

TEST_F(SoundTest, ScriptsPlaySounds)
{
    LuaState::Set("source", Ref<AudioSource>(source));
    // 101.0 is the 100 frames plus the 1 written to the right channel of the last frame. Index 1
    // is thus the second value: the array that Read() returns counts from 0.
    EXPECT_EQ(Lua("local clip = native.AudioClip('beep', 100, 2, 8000) clip:Write({0.5, 1}, 99)"
                  "source.clip = clip source.loop = true source:Play() "
                  "return source.clip:Read(99, 5)[1] + source.clip.frames"),
              "101.0");
    EXPECT_EQ(Lua("return source.playing"), "true");
    EXPECT_EQ(Lua("source:Pause() return source.playing"), "false");
    // A day at 8000 a second is 691200000 frames, about 2.8 GB as floats. The refusal has to reach
    // the script as an error that pcall can catch.
    EXPECT_EQ(Lua("return select(2, pcall(native.AudioClip, 'day', 24 * 3600 * 8000, 1, 8000))"),
              "test:1: a sound of that length does not fit in memory");
}
