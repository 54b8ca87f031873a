/*
 * Follows voice messages from a simulated microphone through recording and upload to a local web
 * server, and back through download and playback. Scripts start each action and get the outcome
 * through three callbacks (a message sent, an error code, playback over), which write into one Lua
 * text. Requests take real time while recording and playback follow the game's frames, so the
 * tests wait for a condition where a reply is due. The remaining cases cover pausing, stopping,
 * odd replies and limits on files and durations.
 */
#include "client/core/ClientSettings.h"
#include "client/core/XConfig.h"
#include "client/core/XWebUtility.h"
#include "client/platform/RuntimeRecordManager.h"
#include "client/platform/VoicePhpManager.h"
#include "engine/device/Application.h"
#include "engine/media/AudioSource.h"
#include "engine/media/Microphone.h"
#include "tests/client/ClientFixture.h"
#include "tools/server/BackEnd.h"

using testing::HasSubstr;
using testing::Not;

namespace
{
/// A player with a microphone, and the voice server.
class VoiceTest : public ClientTest
{
protected:
    // The server gets the client's own signing key, so that the signatures agree. The addresses
    // must be set before the first message, as the upload and download go where these static
    // members point.
    void SetUp() override
    {
        ClientTest::SetUp();
        XConfig::s_DefaultConfig = New<XConfig>();
        backEnd.emplace(BackEnd::Secrets{ClientSettings::Get().signingKey});
        backEnd->AddTo(server);
        XWebUtility::s_UploadVoiceUrl = server.address() + c_up;
        XWebUtility::s_DownloadVoiceUrl = server.address() + c_down;
        Microphone::Simulate({"desk"});
        Lua(R"(
            heard = ''
            voice = native.EngineVoiceManager.instance
            voice:SetHold(function(item) heard = heard .. item.content .. ' ' .. item.fid .. ' ' .. item.second end)
            voice:SetErrHold(function(code) heard = heard .. code end)
            voice:SetPlayComplete(function() heard = heard .. 'over' end)
            voice:loginSdk('{"player_id": 7, "player_name": "a&b 小明", "server_id": "s1"}', 8000))");
    }
    // Does not step the game, so it shows what was heard up to now, including answers given within
    // a call. WaitToHear() is for answers that come later.
    std::string Heard() { return Lua("local h = heard heard = '' return h"); }
    std::string WaitToHear()
    {
        WaitUntil([&] { return Lua("return #heard > 0") == "true"; });
        return Heard();
    }
    /// A tone of so many seconds, sent to the server.
    std::string Speak(float seconds)
    {
        // Returns what StopRecord(true) returned, as text. The upload may still fail after a
        // "true". At 8000 samples a second, 0.3 radians a sample make a tone of about 382 Hz with
        // a peak of 0.5.
        Lua("voice:StartRecord()");
        std::vector<float> tone(static_cast<std::size_t>(seconds * 8000));
        for (std::size_t i = 0; i < tone.size(); ++i)
            tone[i] = std::sin(static_cast<float>(i) * 0.3f) * 0.5f;
        Microphone::Feed(tone);
        return Lua("return voice:StopRecord(true)");
    }
    std::size_t CountRequests() const { return server.requests().size(); }

    static constexpr const char* c_up = "/kq_voice/upVoice.php";
    static constexpr const char* c_down = "/kq_voice/downVoice.php";
    WebServer server;
    std::optional<BackEnd> backEnd;
};

TEST_F(VoiceTest, AMessageReachesAnotherPlayer)
{
    EXPECT_EQ(Lua("local item = native.EngineVoiceManager.VoiceItem() item.fid = 'a' return item.fid"), "a");
    EXPECT_EQ(Speak(2), "true");
    EXPECT_EQ(WaitToHear(), "This is Voice voiceId1 2.0");
    std::map<std::string, std::string> fields = backEnd->queries(c_up).at(0).fields;
    EXPECT_EQ(fields["playerName"], "a&b 小明");
    // The fields joined are the player 7, the server s1, the system code 2 and the project name.
    EXPECT_EQ(fields["playerId"] + fields["serverId"] + fields["osCode"] + fields["project"], "7s12kovanuq");

    // The peak checked below is still near 0.5, the level that was recorded, although the
    // microphone volume is set to 7.
    Lua("voice:SetMicVolume(7) voice:DownVoice('voiceId1', 2.7)");
    WaitUntil([] { return !AudioSource::AllPlaying().empty(); });
    const AudioClip& clip = *AudioSource::AllPlaying()[0]->clip();
    EXPECT_NEAR(clip.length(), 2, 0.2f);
    float loudest = 0;
    for (float value : clip.samples())
        loudest = std::max(loudest, value);
    EXPECT_NEAR(loudest, 0.5f, 0.1f);

    // The time is taken once the sound plays, so the download does not count. The 2.7 seconds that
    // were asked for are rounded up to 3, although the clip lasts about 2.
    const double start = Clock::gameTime();
    StepUntil([&] { return Lua("return #heard > 0") == "true"; });
    EXPECT_EQ(Heard(), "over");
    EXPECT_NEAR(Clock::gameTime() - start, 3, 0.1);

    // The signature that the server received must not appear in the log.
    for (const std::string& line : log())
        EXPECT_THAT(line, Not(HasSubstr("sign=" + fields["sign"])));
}

TEST_F(VoiceTest, TheMicrophoneEndsWithWhoTurnedItOn)
{
    Lua("voice:StartRecord()");
    Steps(3);
    EXPECT_TRUE(Microphone::IsRecording("desk"));
    // Pausing the game ends the recording, and resuming does not start it again. The next message
    // gets voiceId1, the first number, so the interrupted recording was not sent.
    Application::SetPaused(true);
    Steps(2);
    EXPECT_FALSE(Microphone::IsRecording("desk"));
    Application::SetPaused(false);
    Steps(2);
    EXPECT_EQ(Speak(1), "true") << "the next one is a new one";
    EXPECT_EQ(WaitToHear(), "This is Voice voiceId1 1.0");

    Lua("voice:StartRecord()");
    // Closing the script state ends a recording as well, since the script that turned the
    // microphone on is gone.
    LuaState::Close();
    Steps(2);
    EXPECT_FALSE(Microphone::IsRecording("desk"));
    LuaState::Open();
}

TEST_F(VoiceTest, FailuresHaveCodes)
{
    // StopRecord(false) throws the recording away and reports no code. After that nothing is
    // running, so StopRecord(true) gives 100, the same code as for a recording without samples.
    Lua("voice:StartRecord()");
    EXPECT_EQ(Lua("return voice:StopRecord(false)"), "false");
    EXPECT_EQ(Heard(), "");
    EXPECT_EQ(Lua("return voice:StopRecord(true)"), "false");
    EXPECT_EQ(Heard(), "100") << "nothing runs";
    EXPECT_EQ(Speak(0), "false");
    EXPECT_EQ(Heard(), "100") << "nothing was heard";

    // The refusal comes from the server after StopRecord has returned true, and its own number, 7,
    // is passed on as the code.
    backEnd->Refuse(c_up, 7);
    EXPECT_EQ(Speak(1), "true");
    EXPECT_EQ(WaitToHear(), "7");

    Lua("voice:DownVoice('unknown', 1)");
    EXPECT_EQ(WaitToHear(), "102");
    Step(2);
    // Of two downloads requested in one go, the second gets 101 within the call. The first still
    // runs to its end and gives 102.
    Lua("voice:DownVoice('unknown', 1) voice:DownVoice('unknown', 1)");
    EXPECT_EQ(Heard(), "101");
    EXPECT_EQ(WaitToHear(), "102");
    // Each line is taken twice, as two downloads came to an end. The one that got 101 never
    // reached the server and left none.
    for (const char* line :
         {"down voice failed : unknown", "DownVoice isDone", "DownVoice data", "DownVoice text"})
        TakeLog(line), TakeLog(line);
}

TEST_F(VoiceTest, AFailedRecordingSendsNoEarlierMessage)
{
    Speak(1);
    WaitToHear();
    // The earlier recording is deleted and a folder put in its place, so that writing the new one
    // fails. Were the failure overlooked, an old message could go out again, hence the count of
    // requests before and after.
    const std::string file = AssetManagement::AssetDefine::persistentDataPath() + "/recording.wav";
    ASSERT_TRUE(Files::Delete(file));
    ASSERT_TRUE(Files::CreateFolders(file + "/in the way"));
    const std::size_t before = CountRequests();
    EXPECT_EQ(Speak(1), "false");
    EXPECT_EQ(Heard(), "100");
    EXPECT_EQ(CountRequests(), before);
    TakeLog("recording.wav");
}

TEST_F(VoiceTest, RepliesMayBeAnything)
{
    // The handler refers to reply, so changing the text changes what the server answers next. None
    // of these answers has the expected shape, and each leads to a log line but to no callback.
    std::string reply;
    server.Add(c_up, [&](const HttpRequest&) { return HttpReply{.body = reply}; });
    for (const char* text : {"no json", "[]", "{}"})
    {
        reply = text;
        Speak(0.1f);
        WaitUntil([&] { return !log().empty() && log().back().find("UpLoadVoice Exception") == 0; });
        TakeLog("UpLoadVoice Exception : ");
    }
    server.SetFault(c_up, {.status = 500});
    Speak(0.1f);
    WaitUntil([&] { return log().back().find("error") == 0; });
    EXPECT_EQ(Heard(), "");

    // 2 << 20 bytes are 2 MiB, which is over the limit for a voice message. The download ends with
    // an error in the log, and no error code is heard.
    server.Add(c_down, [&](const HttpRequest&) { return HttpReply{.body = std::string(2 << 20, 'a')}; });
    Lua("voice:DownVoice('large', 1)");
    WaitUntil([&] { return log().back().find("error") == 0; });
    TakeLog("A voice message is too large");
    EXPECT_EQ(Heard(), "");
}

TEST_F(VoiceTest, ANewDownloadEndsTheLast)
{
    // Only the first request is delayed, by 200 ms, so the second one overtakes it. The second
    // asks for an unknown voice and gets nil, and the callback of the first must stay silent even
    // when its reply is there.
    server.SetFault(c_down, {.delay = 200, .times = 1});
    Lua(R"(
        native.EngineVoiceManager.DownLoadVoiceJson('{"voiceId": "a"}', function(bytes) heard = heard .. 'first' end)
        native.EngineVoiceManager.DownLoadVoice(voice:CreateDownUrlParam('b&c'), function(bytes)
            heard = heard .. tostring(bytes) end))");
    EXPECT_EQ(WaitToHear(), "nil");
    WaitUntil([&] { return backEnd->queries(c_down).size() == 1 || CountRequests() == 2; });
    Steps(3);
    EXPECT_EQ(Heard(), "");
    for (const char* line : {"DownVoice isDone", "DownVoice data", "DownVoice text"})
        TakeLog(line);
}

TEST_F(VoiceTest, WhoStopsListeningHearsNothingMore)
{
    Speak(1);
    WaitToHear();
    // Stops once during the download and once right after playback was requested. In both cases
    // neither the sound nor the callback for its end may follow.
    Lua("voice:DownVoice('voiceId1', 1) voice:StopVoice()");
    WaitUntil([] { return !VoicePhpManager::downVoice; });
    WriteFile(folder / "tone", VoiceFileHelper::ToWav(1, 8000, std::vector<std::int16_t>(8000)));
    RuntimeRecordManager::Instance()->PlayRecord(folder / "tone", 1);
    Lua("voice:StopVoice()");
    Steps(200);
    EXPECT_TRUE(AudioSource::AllPlaying().empty());
    EXPECT_EQ(Heard(), "") << "nor that it is over";
}

TEST_F(VoiceTest, AMessageIsOverAfterTheSecondsThatItNames)
{
    // The time follows the seconds that are named, rounded up and kept between 2 and 8: 3.7 gives
    // 4, 0.5 gives 2 and 60 gives 8. In Lua -1/0 is minus infinity and 0/0 is not a number, and
    // both give 2. The clip itself lasts 100 / 8000 of a second, so its length plays no part.
    const std::pair<const char*, double> cases[] = {{"0.5", 2}, {"3.7", 4},  {"7.2", 8},
                                                    {"60", 8},  {"-1/0", 2}, {"0/0", 2}};
    for (const auto& [named, seconds] : cases)
    {
        const double start = Clock::gameTime();
        Lua(std::string(
                "native.RuntimeRecordManager.Instance:PlayRecord(native.AudioClip('', 100, 1, 8000), ") +
            named + ")");
        StepUntil([&] { return Lua("return #heard > 0") == "true"; });
        Heard();
        EXPECT_NEAR(Clock::gameTime() - start, seconds, 0.03) << named;
    }
    // Playback that was started through the other manager is stopped by the same call, and its end
    // is not announced either.
    Lua("native.RuntimeVoiceManager.instance:PlayVoice(native.AudioClip('', 100, 1, 8000), 1) "
        "voice:StopVoice()");
    Steps(200);
    EXPECT_EQ(Heard(), "");
}

TEST_F(VoiceTest, FilesOfOthersAreCut)
{
    WriteFile(folder / "long", VoiceFileHelper::ToWav(1, 8000, std::vector<std::int16_t>(5'000'000)));
    WriteFile(folder / "none", "no sound");
    // Three requests without a step between them: the last one replaces those before it. Its file
    // is missing, so nothing plays, not even the valid "long".
    for (const char* file : {"long", "none", "missing"})
        RuntimeRecordManager::Instance()->PlayRecord(folder / file, 1);
    Steps(3);
    TakeLog("path not found:");
    EXPECT_TRUE(AudioSource::AllPlaying().empty()) << "the last one counts";

    RuntimeRecordManager::Instance()->PlayRecord(folder / "none", 1);
    Steps(3);
    TakeLog("playclip null");
    RuntimeRecordManager::Instance()->PlayRecord(folder / "long", 1);
    Steps(3);
    ASSERT_EQ(AudioSource::AllPlaying().size(), 1u);
    // The file has 5,000,000 frames, and the clip is cut to 1 << 22 = 4,194,304.
    EXPECT_EQ(AudioSource::AllPlaying()[0]->clip()->frames(), 1 << 22);
}

TEST_F(VoiceTest, AsksBeforeItListens)
{
    // The second argument leaves the microphone without permission. The first StartRecord only
    // asks for it and records nothing, so the script has to start again once permission is given.
    Microphone::Simulate({"desk"}, false);
    Lua("voice:StartRecord()");
    EXPECT_FALSE(Microphone::IsRecording("desk"));
    Steps(2);
    TakeLog("Microphone Authorization State True");
    EXPECT_EQ(Lua("return voice:RequestPermissions()"), "0");
    // A second start during a recording logs a line and returns the clip that is running. Its
    // 80000 frames are room for 10 seconds at 8000 a second.
    Lua("voice:StartRecord() first = native.RuntimeRecordManager.Instance:StartRecord()");
    TakeLog("IsRecording now or deviceName is null");
    EXPECT_EQ(Lua("return first.frames"), "80000") << "the one that runs";
}
} // namespace
