/*
 * Checks how sounds are played through named groups: pooled sound objects, clips that arrive late,
 * places in the world, queues, endless cycles, volumes and fades, and the components that play
 * sounds of their own. The fixture packs a mixer and short tones into one bundle and waits until
 * the audio manager is ready and the common clips are loaded. Most tests then add a group, start
 * sounds, step the frames and read the order of the endings from the group's finish callback. Step
 * counts are chosen against the tones' length of a fifth of a second.
 */
#include "client/assets/AssetCache.h"
#include "client/assets/AssetManager.h"
#include "client/assets/AssetUtility.h"
#include "client/scene/sound/AudioManager.h"
#include "client/scene/sound/AudioPool.h"
#include "client/scene/sound/XAudioGroup.h"
#include "client/scene/sound/XAudioQueueGroup.h"
#include "client/scene/sound/XAudioRandomCycleGroup.h"
#include "client/scene/sound/XAudioRepCycleGroup.h"
#include "engine/media/AudioListener.h"
#include "engine/objects/Random.h"
#include "engine/tweening/Tweens.h"
#include "tests/client/ClientFixture.h"
#include "tests/client/ContentOptions.h"
#include "tests/support/Bundles.h"
#include "tools/studio/Encoder.h"

using namespace AssetManagement;
using testing::ElementsAre;

namespace
{
// "Music" appears twice, at the top and again below "Effect". The manager logs the second one as a
// key that exists, and SetUp takes that line from the log.
constexpr const char* c_mixer = R"({"master": {"parameter": "All", "groups": [
    {"name": "Music", "parameter": "Music"}, {"name": "Effect", "groups": [{"name": "Music"}]}]}})";

// Gives seconds times c_rate samples of one low, constant value, so only the length of a sound
// matters to the tests.
std::string Tone(double seconds)
{
    return Encoder::Sound(std::vector<float>(static_cast<std::size_t>(seconds * Encoder::c_rate), 0.01f));
}

/// A mixer and sounds of a fifth of a second: "a.wav" to "d.wav". They stay loaded, as those in use do.
class AudioTest : public ClientTest
{
protected:
    void SetUp() override
    {
        ClientTest::SetUp();
        const std::string tone = Tone(0.2);
        std::vector<ContentFile> files{{"VIradAudioMixer.mixer", c_mixer}, {"text.txt", "no sound"}};
        for (const char* name : {"a.wav", "b.wav", "c.wav", "d.wav", "late.wav"})
            files.push_back({name, tone});
        std::set<std::string> names;
        for (const ContentFile& file : files)
            names.insert(file.name);
        Ref<ContentOptions> options = New<ContentOptions>(names);
        AssetManager::Instance()->Initialize(options);
        WriteFile(options->GetBuildinAssetPath(ContentOptions::c_bundle),
                  BundleBytes(files, ContentOptions::c_bundle));
        AssetManager::Instance()->StartRoutine(AudioManager::Init());
        // "late.wav" is in the bundle but is left out here, so that a test can start its sound
        // before the clip is there.
        for (const char* name : {"a.wav", "b.wav", "c.wav", "d.wav"})
            AssetUtility::LoadAsset<AudioClip>(name)->onComplete.Add([](AssetInternalLoader* loader)
                                                                     { loader->GetRawObject<AudioClip>(); });
        // Both conditions are needed, since the manager and the clips become ready independently
        // of each other.
        WaitUntil([] { return AudioManager::isInitSuccessful && AssetCache::ContainsRawObject("d.wav"); });
        TakeLog("AudioManager::Start m_AudioMixerGroupMap exist key=Music ");
    }

    template <class T = XAudioGroup>
    static T& Add(const char* name, bool isMulti = false, bool isOnly = false)
    {
        // T must be the group's real class, as the cast is not checked. The name must be new too:
        // AddGroup gives null for one in use, and the result is dereferenced at once.
        return static_cast<T&>(*AudioManager::AddGroup(name, "Music", ClassOf<T>(), isMulti, isOnly));
    }

    /// The names of the sounds as the group ends them.
    static std::shared_ptr<std::string> Follow(XAudioGroup& group)
    {
        // The string is shared with the callback, which stays in the group after this returns. It
        // grows by the first letter of each name, so "a.wav" and then "b.wav" read "ab". Following
        // a group again starts a new string, and the former one stops growing.
        auto ended = std::make_shared<std::string>();
        group.onAudioFinish = [ended](const std::optional<std::string>& name)
        { *ended += name->substr(0, 1); };
        return ended;
    }
};

TEST_F(AudioTest, TenThousandSoundsShareAFewSceneObjects)
{
    XAudioGroup& group = Add("crowd", true);
    int most = 0, mostHeard = 0;
    // Twenty sounds start in each step, so 500 steps play all 10000.
    for (int played = 0; played < 10000;)
    {
        for (int i = 0; i < 20; ++i, ++played)
            ASSERT_GT(group.PlayAudio("a.wav", 0.1f, 0), 0);
        // Counted after the new sounds have started and before the step that may sweep out ended
        // ones, so this catches the peak.
        most = std::max(most, group.AudioCount());
        mostHeard = std::max(mostHeard, static_cast<int>(AudioSource::AllPlaying().size()));
        Step();
    }
    EXPECT_LT(most, 400);
    EXPECT_LE(most, mostHeard + 5 * 20) << "those that have ended wait for the next sweep, and no longer";
    // The pool has made no more objects than were in use at the peak, so ended ones were taken
    // again. Once all sounds are over, that same number is idle.
    EXPECT_EQ(AudioManager::audioPool()->countAll(), most);
    Steps(20);
    EXPECT_EQ(group.AudioCount(), 0);
    EXPECT_EQ(AudioManager::audioPool()->countInactive(), most);
    EXPECT_EQ(AudioManager::Instance().idleSounds()->childCount(), most);
}

TEST_F(AudioTest, AGroupHoldsItsSoundsUntilTheyEnd)
{
    XAudioGroup& single = Add("single");
    auto ended = Follow(single);
    EXPECT_EQ(single.PlayAudio("a.wav", 1, 0), 2) << "the first id of the program";
    XAudioObject* sound = single.GetAuidoByName("a.wav");
    EXPECT_EQ(single.PlayAudio("b.wav", 1, 0), 3);
    EXPECT_EQ(single.GetAuidoByName("b.wav"), sound) << "the old one made room";
    EXPECT_EQ(single.PlayAudio("none.wav", 1, 0), -1);
    EXPECT_EQ(single.PlayAudio("", 1, 0), -1);
    Steps(20);
    // "a" was pushed out, which is not reported as an end. The names that were refused with -1
    // neither stopped "b" nor reached the callback.
    EXPECT_EQ(*ended, "b");

    // This group holds several sounds at once but one per name: playing a name it already holds
    // gives back the running id, even while that sound is paused.
    XAudioGroup& only = Add("only", true, true);
    int first = only.PlayAudio("a.wav", 1, 0);
    only.Pause();
    EXPECT_EQ(only.PlayAudio("a.wav", 1, 0), first);
    EXPECT_NE(only.PlayAudio("b.wav", 1, 1), first);
    Steps(20);
    EXPECT_EQ(only.AudioCount(), 2) << "one is paused, one waits";
    only.UnPause();
    Steps(20);
    // "a" has played to its end after the pause; what is left is "b", still waiting out its delay
    // of 1.
    EXPECT_EQ(only.AudioCount(), 1);
    EXPECT_THROW(only.RemoveAuido(2), std::out_of_range);
    EXPECT_EQ(only.AudioCount(), 0);

    single.PlayAudio("a.wav", 1, 0);
    DestroyNow(single.GetAuidoByName("a.wav")->gameObject());
    single.Pause();
    EXPECT_GT(single.PlayAudio("b.wav", 1, 0), 0) << "a script has destroyed the other one's object";
    single.Clear();

    // It comes back to another pool than it was taken from.
    single.PlayAudio("a.wav", 1, 0);
    LuaState::Run("native.AudioManager.s_AudioPool = native.AudioPool()", "=test");
    single.Clear();
    // The new pool has made no object itself, so the 1 is the object it took in from the old pool.
    EXPECT_EQ(AudioManager::audioPool()->countAll(), 1) << "else nobody owns it";
    EXPECT_GT(single.PlayAudio("b.wav", 1, 0), 0);
    single.Clear();

    // What the callback starts is not taken for the sound that has ended.
    single.onAudioFinish = [&](const std::optional<std::string>& name)
    {
        if (name == "a.wav")
            single.PlayAudio("c.wav", 1, 0);
    };
    single.PlayAudio("a.wav", 1, 0);
    // Sixteen steps are enough for "a" to end, but too few for "c", which starts in its callback,
    // to end as well.
    Steps(16);
    EXPECT_TRUE(single.GetAuidoByName("c.wav"));
}

TEST_F(AudioTest, ClipsComeWhenTheyAreLoaded)
{
    XAudioGroup& group = Add("group");
    ASSERT_GT(group.PlayAudio("late.wav", 1, 0), 0);
    // Kept for the whole test, because the pool hands the same object out again for the later
    // sounds.
    Ref<XAudioObject> sound = group.GetAuidoByName("late.wav");
    EXPECT_FALSE(sound->IsEnd());
    // The group holds one sound at a time, so this takes over the object that was waiting for
    // "late.wav". When that clip arrives, it must not replace the one set here.
    group.PlayAudio("a.wav", 1, 0);
    AudioClip* clip = sound->audioSource()->clip();
    AssetUtility::LoadAsset<AudioClip>("late.wav");
    Steps(6);
    EXPECT_EQ(sound->audioSource()->clip(), clip) << "the late clip is not wanted any more";
    group.Clear();

    group.PlayAudio("late.wav", 1, 0);
    // Clearing the group has emptied the source, so a clip found here is the late one.
    WaitUntil([&] { return sound->audioSource()->clip(); });
    EXPECT_TRUE(AssetCache::ContainsRawObject("late.wav"));
    Steps(20);
    EXPECT_EQ(group.AudioCount(), 0);
    EXPECT_FALSE(AssetCache::ContainsRawObject("late.wav")) << "given back";

    group.PlayAudio("late.wav", 1, 0);
    // Pausing has to be remembered while there is no clip yet, or the sound would start as soon as
    // the clip arrives.
    group.Pause();
    WaitUntil([&] { return sound->audioSource()->clip(); });
    Steps(20);
    EXPECT_EQ(group.AudioCount(), 1) << "paused before the clip was there";
    group.UnPause();
    Steps(20);
    EXPECT_EQ(group.AudioCount(), 0);

    auto ended = Follow(group);
    group.PlayAudio("text.txt", 1, 0);
    StepUntil([&] { return group.AudioCount() == 0; });
    EXPECT_EQ(*ended, "t") << "what is no sound ends at once";
}

TEST_F(AudioTest, SoundsStandInTheWorld)
{
    XAudioGroup& group = Add("world", true);
    struct Hero : WorldEntity
    {
        int cguid() const override { return 7; }
        Transform* transform() const override { return place; }

        Ref<Transform> place = SceneObject::Make("hero")->transform();
    };
    Hero entity;
    // Find is a plain function pointer, so the lambda set below cannot capture the local entity
    // and reaches it through this static.
    static Hero* s_hero;
    s_hero = &entity;
    const Ref<Transform> hero = entity.place;
    hero->setPosition({5, 0, 0});
    // The former finder is kept and put back at the end. Without a finder, as with an unknown id
    // such as 8, nothing is played and -1 comes back.
    auto* world = std::exchange(WorldEntity::Find, nullptr);
    EXPECT_EQ(group.PlayAudio("a.wav", 7, 1, 0), -1) << "there is no world yet";
    WorldEntity::Find = [](int cguid) -> WorldEntity* { return cguid == 7 ? s_hero : nullptr; };
    EXPECT_EQ(group.PlayAudio("a.wav", 8, 1, 0), -1);
    ASSERT_GT(group.PlayAudio("a.wav", 7, 1, 0), 0);
    const XAudioObject& sound = *group.GetAuidoByName("a.wav");
    EXPECT_EQ(sound.transform()->position().x, 5);
    // A sound is placed as soon as it is played, but it follows its entity step by step, so the
    // move shows after one step.
    hero->setPosition({8, 0, 0});
    Step();
    EXPECT_EQ(sound.transform()->position().x, 8);

    Transform* ear = Scenes::FindComponent<AudioListener>()->transform();
    AudioManager::Follow(hero);
    Step();
    EXPECT_EQ(ear->position().x, 8);
    // With its target gone, the listener stays at the last place it was given.
    DestroyNow(hero->sceneObject());
    Step();
    EXPECT_EQ(ear->position().x, 8);

    // A sound can also be given a fixed position. It is then fully spatial, with distances from 4
    // to 20.
    group.PlayAudio("b.wav", Vector3(9, 0, 0), 1, 0);
    const AudioSource& source = *group.GetAuidoByName("b.wav")->audioSource();
    EXPECT_EQ(std::tuple(source.spatialBlend, source.minDistance, source.maxDistance), std::tuple(1, 4, 20));
    // Takes away the sound tied to entity 7 and leaves "b", which belongs to no entity.
    group.RemoveAuidoByCguid(7);
    EXPECT_EQ(group.AudioCount(), 1);
    WorldEntity::Find = world;
}

TEST_F(AudioTest, AQueuePlaysAllThatIsAddedOnce)
{
    auto& queue = Add<XAudioQueueGroup>("guide");
    auto ended = Follow(queue);
    queue.PlayAudio({"a.wav"});
    Steps(2);
    // Added while "a" still plays, so the lists join up behind it. The missing and the empty name
    // are passed over, which gives "abc".
    queue.PlayAudio({"none.wav", "", "b.wav"});
    queue.PlayAudio({"c.wav"});
    Steps(80);
    EXPECT_EQ(*ended, "abc");
    queue.PlayAudio({"d.wav"});
    Steps(40);
    EXPECT_EQ(*ended, "abcd") << "the old list is gone";

    LuaState::Set("queue", Ref<XAudioGroup>(&queue));
    Lua("queue:PlayAudio({'a.wav', 'b.wav'}) queue:Clear() queue:PlayAudio({'c.wav'})");
    Steps(40);
    EXPECT_EQ(*ended, "abcdc") << "nor does a cleared one come back";
    // "a" is taken out while it plays and is not reported. The queue goes on with "b" and then the
    // added "d", so "bd" joins the string.
    Lua("queue:PlayAudio({'a.wav', 'b.wav'}) queue:RemoveAuidoByName('a.wav') queue:PlayAudio({'d.wav'})");
    Steps(40);
    EXPECT_EQ(*ended, "abcdcbd") << "what was removed is not heard again";
}

TEST_F(AudioTest, CyclesNeverEnd)
{
    auto& cycle = Add<XAudioRepCycleGroup>("music");
    auto ended = Follow(cycle);
    // The empty and the missing name drop out, and the list starts over after its last sound,
    // hence "abcab".
    cycle.PlayAudio({"a.wav", "", "b.wav", "none.wav", "c.wav"});
    Steps(75);
    EXPECT_THAT(*ended, testing::StartsWith("abcab"));
    // Waits for a moment when "b" plays, so that its id can be compared after the list has been
    // replaced.
    while (!cycle.GetAuidoByName("b.wav"))
        Step();
    int playId = cycle.GetAuidoByName("b.wav")->playId;
    cycle.PlayAudio({"a.wav", "", "b.wav"});
    EXPECT_EQ(cycle.GetAuidoByName("b.wav")->playId, playId) << "what plays goes on";
    cycle.SwitchPlayAudio({"d.wav"});
    Steps(30);
    EXPECT_THAT(*ended, testing::EndsWith("d"));
    // Goes back to the list from before the switch and starts it at once, so its first sound is
    // there without a step.
    cycle.ResetOldPlay();
    EXPECT_TRUE(cycle.GetAuidoByName("a.wav"));

    cycle.Clear();
    Steps(20);
    // A fresh string, so that the endings from before the clearing do not count.
    const auto after = Follow(cycle);
    LuaState::Set("cycle", Ref<XAudioGroup>(&cycle));
    Lua("cycle:PlayAudio('c.wav', 1, 0)");
    Steps(40);
    EXPECT_EQ(*after, "c") << "a cleared list does not come back after the next sound";

    auto& any = Add<XAudioRandomCycleGroup>("any");
    ended = Follow(any);
    // A list with nothing to play must leave the group empty and not keep it searching for the
    // next sound.
    any.PlayAudio({"", ""});
    Steps(10);
    EXPECT_EQ(any.AudioCount(), 0);
    // A fixed seed makes the random order, and with it the counts below, the same in each run.
    Random::Seed(1);
    LuaState::Set("any", Ref<XAudioGroup>(&any));
    // The values are taken from the table whatever their keys, so gaps and named keys do no harm;
    // the missing sound is logged and dropped.
    Lua("any:PlayAudio({[3] = 'a.wav', x = 'b.wav', [7] = 'none.wav'}, 1, false, 0)");
    TakeLog("There is no asset \"none.wav\"");
    Steps(600);
    EXPECT_GT(std::ranges::count(*ended, 'a'), 5);
    EXPECT_GT(std::ranges::count(*ended, 'b'), 5);
}

TEST_F(AudioTest, ContentGivesAnObjectItsOwnSound)
{
    SceneObject* object = ObjectFromJson(R"({"components": [{"type": "WXAudioSourceEx"}]})");
    LuaState::Set("sound", Ref<Component>(object->GetComponent("WXAudioSourceEx")));
    LuaState::Set("clip", Ref<Object>(AssetCache::GetCacheRawObject("a.wav")));
    // SetVolume changes the source alone: it plays at 0.2 while the Volume property still reads
    // 0.5.
    Lua("sound.AudioClip = clip sound.Volume = 0.5 sound.Loop = true sound:SetVolume(0.2)");
    // Twenty steps outlast the clip, so a source that still plays must be looping.
    Steps(20);
    const auto* source = object->GetComponent<AudioSource>();
    ASSERT_NE(source, nullptr);
    EXPECT_TRUE(source->playing());
    EXPECT_EQ(source->volume, 0.2f);
    EXPECT_EQ(Lua("return sound.Volume"), "0.5");
    object->SetActive(false);
    object->SetActive(true);
    EXPECT_FALSE(source->playing());
    // Until this is set, switching the object off and on leaves it silent.
    Lua("sound.OnEnablePaly = true");
    object->SetActive(false);
    object->SetActive(true);
    EXPECT_TRUE(source->playing());
}

TEST_F(AudioTest, ScriptsSetUpGroupsAndVolumes)
{
    Lua(R"(Audio = native.AudioManager
           click = Audio.AddGroup('Effect_GUIOther', 'Effect', native.XAudioGroup, true, false))");
    Lua("Audio.PlayGUIAudio('a.wav', 0.5)");
    EXPECT_EQ(Lua("return Audio.s_AudioPool.countAll"), "1");
    // The two values are joined as text: a count of 1 and a volume of 0.5 read "10.5".
    EXPECT_EQ(Lua("return click.AudioCount .. click:GetAuidoByName('a.wav').volume"), "10.5");
    Lua(R"(sound = click:GetAuidoByName('a.wav')
           click:Clear()
           Audio.s_AudioPool = Audio.s_AudioPool)");
    EXPECT_EQ(Lua("return sound.assetName"), "nil") << "it is released";
    EXPECT_EQ(Lua("return Audio.s_AudioPool.countInactive"), "1");
    // The name alone decides: it is in use, so the call is refused although the class is another
    // one.
    EXPECT_EQ(Lua("return Audio.AddGroup('Effect_GUIOther', 'Effect', native.XAudioQueueGroup, true, true)"),
              "nil");
    TakeLog("m_XAudioGroups already exist name=Effect_GUIOther  type=XAudioQueueGroup");
    EXPECT_EQ(Lua("return Audio.AddGroup('x', 'Nowhere', native.XAudioGroup, true, true)"), "nil");
    TakeLog("AudioMixerGroup not exist name=Nowhere  type=XAudioGroup");
    LuaFails("Audio.AddGroup('x', 'Music', native.Camera, true, true)");

    EXPECT_EQ(Lua("return Audio.GetVolume('None')"), "-999.0");
    EXPECT_EQ(Lua("return Audio.GetSaveVolume('Music')"), "0.0");
    // The last argument says whether the volume is also saved. Music is saved at -10, and its fade
    // to -20 is not. The fade of All is asked for while the first one runs and is ignored.
    Lua("Audio.SetVolume('Music', -10, true) Audio.SetTweenVolume('Music', -20, 0.2, false)"
        "Audio.SetTweenVolume('All', -40, 0.2, true)");
    Steps(5);
    EXPECT_LT(AudioManager::GetVolume("Music"), -11);
    Steps(10);
    EXPECT_EQ(Lua("return Audio.GetVolume('Music')"), "-20.0");
    // Adds up to -10 from the saved Music volume of -10, the untouched 0 of All, and tweenInt,
    // which is back at 0 when no fade runs.
    EXPECT_EQ(Lua("return Audio.GetSaveVolume('Music') + Audio.GetSaveVolume('All') + Audio.tweenInt"),
              "-10.0");
    EXPECT_EQ(AudioManager::GetVolume("All"), 0) << "one fade at a time";

    // Who mutes the music while it fades wants it quiet.
    Lua("Audio.SetTweenVolume('Music', 0, 0.2, false)");
    Steps(5);
    Lua("Audio.SetVolume('Music', -80, true)");
    Steps(20);
    EXPECT_EQ(Lua("return Audio.GetVolume('Music') + Audio.tweenInt"), "-80.0");
    Lua("Audio.SetTweenVolume('Music', -10, 0.2, false)");
    Steps(2);
    // This ends the fade without the manager's doing; the next fade must still start and not be
    // refused as a second one.
    Tweens::KillAll(); // as when the scripts start anew
    Lua("Audio.SetTweenVolume('Music', -20, 0.2, false)");
    Steps(20);
    EXPECT_EQ(AudioManager::GetVolume("Music"), -20);

    // Fills the preferences until they refuse more, first with texts of 1048576 characters and
    // then with small numbers, so that not even a short entry fits. Saving the volume then fails,
    // but it must have been applied.
    Lua("local Prefs, i = native.LocalPrefs, 0 "
        "while pcall(Prefs.SetString, 'text' .. i, ('x'):rep(1 << 20)) do i = i + 1 end "
        "while pcall(Prefs.SetInt, 'number' .. i, i) do i = i + 1 end");
    EXPECT_THAT(LuaFails("Audio.SetVolume('All', -80, true)"), testing::HasSubstr("no room"));
    EXPECT_EQ(AudioManager::GetVolume("All"), -80) << "it is quiet all the same";
}

TEST_F(AudioTest, ASoundOfTheScenePlaysByItself)
{
    SceneObject* brook = ObjectFromJson(
        R"({"components": [{"type": "AudioSource", "fields": {"loop": true}}, {"type": "SceneAudioSource"}]})");
    auto* source = brook->GetComponent<AudioSource>();
    // The clip is set after the object was built, and the sound still starts by itself within two
    // steps.
    source->setClip(static_cast<AudioClip*>(AssetCache::GetCacheRawObject("a.wav")));
    Steps(2);
    EXPECT_TRUE(source->playing());
    EXPECT_EQ(source->spatialBlend, 1);
    // Unlike the component tested above, this one plays again after being switched off and on,
    // with no flag set.
    brook->SetActive(false);
    brook->SetActive(true);
    EXPECT_TRUE(source->playing());
}
} // namespace
