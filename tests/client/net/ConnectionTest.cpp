// Scripts talk to a login and a gate server, which deliver whole packets or one byte at a time.

#include "client/net/NetworkDefine.h"
#include "client/net/NetworkHeartbeat.h"
#include "client/net/NetworkManager.h"
#include "client/net/NetworkProfiler.h"
#include "engine/device/Application.h"
#include "engine/device/Device.h"
#include "engine/io/Threads.h"
#include "engine/lua/LoopGuard.h"
#include "tests/client/ClientFixture.h"
#include "tools/server/GameServer.h"

using Network::NetworkManager;
using testing::HasSubstr;

namespace
{
// The four bytes of the value as they lie in memory. The length is given, so zero bytes do not end
// the string early.
std::string Int(std::int32_t value)
{
    return {reinterpret_cast<char*>(&value), sizeof value};
}

// Each test runs once for each parameter. The handlers from SetUp turn events into lines of text,
// which the tests compare; a test that needs other behaviour replaces handlers in M.
class ConnectionTest : public ClientTest, public testing::WithParamInterface<int>
{
protected:
    void SetUp() override
    {
        ClientTest::SetUp();
        for (GameServer* server : {&login, &gate})
            server->Behave({.pieceSize = GetParam()});
        LuaState::Set("loginPort", login.port());
        LuaState::Set("gatePort", gate.port());
        // S, M, heard and hear are globals, so later scripts of a test can use them. table.concat
        // takes only strings and numbers, hence tostring around booleans and around a connect
        // error that may be nil: success reads 'connect GATE nil'.
        LuaState::Run(R"(
            S, Manager = native.Network.LuaSerialization, native.Network.NetworkManager
            M = Manager.Instance
            heard = {}
            function hear(...) heard[#heard + 1] = table.concat({...}, ' ') end
            M.onConnectEvent = function(type, data) hear('connect', type.name, tostring(data.error)) end
            M.onDisconnectedEvent = function(type, data) hear('disconnect', type.name, data.error) end
            M.onSendInvalid = function() hear('invalid') end
            M.onMessage = function() hear('push', S.ReadInt()) end
            M.onMessageInvoke = function(state, id) hear('response', state, S.ReadString()) end
            M.onApplicationPause = function(pause) hear('pause', tostring(pause)) end)",
                      "=test");
    }
    // The manager is a single instance that outlives the test, so its state must go before the
    // next one. It is reset before the threads are finished.
    void TearDown() override
    {
        NetworkManager::Instance()->Reset();
        Threads::Finish();
        ClientTest::TearDown();
    }

    /// What scripts heard since the last call, one event a line.
    std::string Heard() { return Lua("local all = table.concat(heard, '\\n') heard = {} return all"); }
    // Waits for at least one event and returns all that have come by then, perhaps several lines.
    // Tests that expect a certain group wait for its count first.
    std::string HearNext()
    {
        WaitUntil([&] { return Lua("return #heard > 0") == "true"; });
        return Heard();
    }
    // Returns once both sides know of the connection. The client may hear of it before the gate
    // has counted it, and a push sent in between could miss it. A failing ASSERT_EQ leaves only
    // this helper, not the calling test.
    void ConnectGate()
    {
        int before = gate.connections();
        Lua("M:ConnectGate('127.0.0.1', gatePort)");
        ASSERT_EQ(HearNext(), "connect GATE nil");
        WaitUntil([&] { return gate.connections() > before; });
    }
    /// Nothing more comes, however long one waits.
    void ExpectSilence()
    {
        // Other threads get at least 20 ms of real time, while the game clock moves by only 0.02
        // s, far less than the 5 s steps that bring keep-alives.
        for (int i = 0; i < 20; ++i)
        {
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
            Step(0.001);
        }
        EXPECT_EQ(Heard(), "");
    }

    // Declared before login, whose initializer asks for the gate's port: members are built in the
    // order of declaration.
    GameServer gate;
    GameServer login{0, gate.port()};
};
} // namespace

INSTANTIATE_TEST_SUITE_P(, ConnectionTest, testing::Values(0, 1),
                         [](const auto& info) { return info.param ? "ByteByByte" : "Whole"; });

TEST_P(ConnectionTest, GoesFromLoginToGateAndHearsAllInOrder)
{
    // The handler tells the servers apart by whether the login connection still exists, and it
    // changes to the gate while the login's response is still being handled.
    Lua(R"(
        M:ConnectLogin('localhost', loginPort)
        function M.onMessageInvoke(state, id)
            hear(M.loginNetworkInterface and 'login' or 'gate', state, id)
            local address, port = S.ReadString(), S.ReadInt()
            M:ConnectGate(address, port)
        end)");
    EXPECT_EQ(HearNext(), "connect LOGIN nil");
    EXPECT_EQ(Lua("return tostring(M:IsConnecting()) .. M.activeNetworkInterface.remoteAddress"),
              "true127.0.0.1");
    Lua("S.WriteString('anna') S.Send('ILogin', 'login')");
    EXPECT_EQ(HearNext(), "login 0 1001");
    EXPECT_EQ(HearNext(), "connect GATE nil");

    // Each Send takes what was written since the one before. echo returns its payload, so the
    // handler must read the same types in the same order. The three requests get the ids 1002 to
    // 1004.
    Lua(R"(
        S.WriteString('中文') S.WriteByte(200) S.WriteSize(300) S.WriteBool(true) S.WriteShort(-2)
        S.WriteUShort(65535) S.WriteInt(-70000) S.WriteLong(1 << 40) S.WriteDouble(0.1) S.WriteFloat(0.5)
        S.Send('IEcho', 'echo')
        S.WriteString(('long'):rep(200))
        S.Send('IEcho', 'fail')
        S.WriteInt(1)
        S.Send('IServer', 'push')
        function M.onMessageInvoke(state, id)
            if id == 1002 then
                hear(state, S.ReadString(), S.ReadByte(), S.ReadSize(), tostring(S.ReadBool()), S.ReadShort(),
                     S.ReadUShort(), S.ReadInt(), S.ReadLong(), S.ReadDouble(), S.ReadFloat())
            elseif id == 1003 then
                hear(state, #S.ReadString())
            else
                hear(state, id)
            end
        end)");
    // Four events: the echo, the failure with state 2 and 4 * 200 = 800 characters, the push, and
    // the response to the request that caused the push.
    WaitUntil([&] { return Lua("return #heard") == "4"; });
    EXPECT_EQ(Heard(), "0 中文 200 300 true -2 65535 -70000 1099511627776 0.1 0.5\n2 800\npush 1\n0 1004");
    EXPECT_EQ(login.requests().back().name, "ILogin::login");

    std::string both = GameServer::PushMessage(Int(2)) + GameServer::PushMessage(Int(3));
    gate.Send(GameServer::Packet(both) + GameServer::Packet(GameServer::PushMessage(Int(4))));
    WaitUntil([&] { return Lua("return #heard") == "3"; });
    EXPECT_EQ(Heard(), "push 2\npush 3\npush 4");
}

TEST_P(ConnectionTest, LookingUpNamesHasAnEnd)
{
    LoopGuard guard;
    guard.Restart();
    // Uses up the waiting that the guard allows, so that ConnectLogin, which must look up
    // localhost, raises an error in the script.
    LoopGuard::CountWaiting(5);
    EXPECT_THAT(LuaFails("M:ConnectLogin('localhost', loginPort)"), HasSubstr("Scripts cannot wait"));
    guard.Restart();
}

TEST_P(ConnectionTest, HearsOfEachEndOnce)
{
    // Not found: that is the caller's error, since nothing has begun.
    EXPECT_THAT(LuaFails("M:ConnectLogin('no..host', 1)"), HasSubstr("no..host: "));
    ExpectSilence();

    // Refused.
    int freePort = GameServer().port();
    // The temporary server is gone by the end of the statement above, so this port is valid and
    // nobody listens on it.
    Lua("M:ConnectLogin('127.0.0.1', " + std::to_string(freePort) + ")");
    EXPECT_EQ(HearNext(), "connect LOGIN Connection refused");
    WaitUntil([&] { return testing::Value(log(), testing::Contains(HasSubstr("fault!"))); });
    TakeLog("fault! error = 'Connection refused'");
    ExpectSilence();

    // Closed by the peer: the last notice comes first.
    ConnectGate();
    std::string endPoint = "127.0.0.1:" + std::to_string(gate.port());
    gate.Push(Int(7));
    gate.Leave();
    WaitUntil([&] { return Lua("return #heard") == "2"; });
    EXPECT_EQ(Heard(),
              "push 7\ndisconnect GATE NetworkReceiver::Update(): network interface invalid!m_Socket = " +
                  endPoint + ",m_Socket.connect = False");
    EXPECT_EQ(Lua("return tostring(M:IsConnecting())"), "false");
    ExpectSilence();

    // No network.
    ConnectGate();
    // The socket itself is still connected here, so the text ends in True, where it said False
    // after the peer had closed.
    Device::facts.reachability = Reachability::None;
    EXPECT_EQ(HearNext(), "disconnect GATE NetworkReceiver::Update(): network interface invalid!m_Socket = " +
                              endPoint + ",m_Socket.connect = True");
    ExpectSilence();
    Device::facts.reachability = Reachability::LocalNetwork;

    // A request that just fits the ring, one round its end, and one that is a byte too long.
    gate.Behave({});
    ConnectGate();
    // A packet adds 40 bytes to a string of this length: 8151 characters make 8191 bytes, the most
    // that fits, and 8152 make 8192, the size named in the log below.
    Lua("S.WriteString(('x'):rep(8151)) S.Send('IEcho', 'echo')");
    EXPECT_EQ(HearNext().size(), std::string("response 0 ").size() + 8151);
    Lua("S.WriteString('round the end') S.Send('IEcho', 'echo')");
    EXPECT_EQ(HearNext(), "response 0 round the end");
    Lua("S.WriteString(('x'):rep(8152)) S.Send('IEcho', 'echo')");
    EXPECT_EQ(HearNext(), "disconnect GATE ");
    TakeLog("no room for 8192 bytes behind 0 unsent ones");
    ExpectSilence();

    // A peer that does not read.
    ConnectGate();
    gate.Behave({.isDeaf = 1});
    Lua("M.onMessageInvoke = nil"); // one request may still be answered
    // Each round queues about 4040 bytes, until nothing more fits and the connection ends; 'no
    // room for 40' matches the start of that number. Without the IsConnecting check, a Send after
    // the end could add 'invalid' to what is heard.
    WaitUntil(
        [&]
        {
            Lua("if M:IsConnecting() then S.WriteString(('x'):rep(4000)) S.Send('IEcho', 'echo') end");
            return Lua("return #heard > 0") == "true";
        });
    EXPECT_EQ(Heard(), "disconnect GATE ");
    TakeLog("no room for 40");
    ExpectSilence();

    // By the scripts.
    gate.Behave({});
    ConnectGate();
    Lua("M:OnDisable()");
    EXPECT_EQ(HearNext(), "disconnect GATE ");
    ExpectSilence();
}

TEST_P(ConnectionTest, ScriptsSteerTheServer)
{
    ConnectGate();
    // The payload is a packet written by hand: byte 0, the body's size 6, then a message of length
    // 5 that holds type 4, a push, and the number 9. The message has 1 + 4 bytes, and its length
    // takes one more.
    Lua(R"(
        M.onMessageInvoke = function(state, id) hear('response', id) end
        S.WriteByte(0) S.WriteInt(6) S.WriteByte(5) S.WriteByte(4) S.WriteInt(9)
        S.Send('IServer', 'send'))");
    WaitUntil([&] { return Lua("return #heard") == "2"; });
    EXPECT_EQ(Heard(), "push 9\nresponse 1001");
    // The third number silences the gate: neither this request nor the echo is answered. It still
    // reads requests, as it obeys 'leave' below.
    Lua(R"(
        S.WriteInt(0) S.WriteInt(0) S.WriteInt(1) S.WriteInt(0)
        S.Send('IServer', 'behave')
        S.Send('IEcho', 'echo'))");
    ExpectSilence();
    Lua("S.Send('IServer', 'leave')");
    EXPECT_THAT(HearNext(), HasSubstr("disconnect GATE"));
}

TEST_P(ConnectionTest, NoticesASilentPeer)
{
    gate.Behave({.isSilent = 1});
    ConnectGate();
    Clock::setTimeScale(0.01); // slow motion changes nothing
    // These 5 s bring the keep-alive that the gate receives. Five more steps make 30 s without an
    // answer, which is still allowed; the next makes 35 s, as in the log's timeout=30 out=35.
    Step(5);
    WaitUntil([&] { return !gate.requests().empty(); });
    for (int i = 0; i < 5; ++i)
        Step(5);
    EXPECT_EQ(Heard(), "");
    Step(5);
    EXPECT_EQ(Heard(), "disconnect GATE HeartbeatTimeOut");
    TakeLog("NetworkHeartbeat::NetSend() timeout=30  out=35");
    for (int i = 0; i < 10; ++i)
        Step(5);
    EXPECT_EQ(Heard(), "");
    EXPECT_EQ(Lua("return tostring(M:IsConnecting())"), "true"); // scripts decide what to do
}

TEST_P(ConnectionTest, KeepsAliveWhileScriptsWriteARequest)
{
    ConnectGate();
    // Leaves a string written but not sent. The keep-alive of the next step must neither take it
    // along nor clear it.
    Lua("S.WriteString('half')");
    Step(5);
    Lua("S.WriteString('whole') S.Send('IEcho', 'echo')");
    EXPECT_EQ(HearNext(), "response 0 half"); // and no word of the keep-alive's response
    // The handler reads only the first string, so the six bytes of the second stay unread, which
    // is logged.
    TakeLog("回调消息序列化异常");
    std::deque<GameServer::Request> requests = gate.requests();
    ASSERT_EQ(requests.size(), 2u);
    EXPECT_EQ(requests[0].name, "IKeepActive::keepActive");
    EXPECT_EQ(requests[0].payload, "");
    EXPECT_EQ(requests[1].payload, "\4half\5whole");

    // Any push is a sign of life, too.
    gate.Behave({.isSilent = 1});
    // Ten steps make 50 s, more than the 30 s after which a silent peer is reported. OnMessage is
    // called directly in place of a push from the gate, and Heard merely empties the list.
    for (int i = 0; i < 10; ++i)
    {
        Step(5);
        NetworkManager::Instance()->OnMessage();
        Heard();
    }
    EXPECT_EQ(Lua("return tostring(M:IsConnecting())"), "true");
}

TEST_P(ConnectionTest, SurvivesDamagedReplies)
{
    using Server = GameServer;
    const std::string good = Server::PushMessage(Int(1));
    auto header = [](std::int32_t size) { return std::string(1, '\0') + Int(size); };
    struct Case
    {
        const char* name;
        std::string bytes;
        const char* heard; ///< before a last push, which comes when the connection lives on
        const char* error = nullptr;
    };
    // Where the damage ends a packet, the good message stands before it, otherwise after it, so
    // 'push 1' shows that its neighbour survives. For example, \x50\4abc claims 80 bytes and only
    // 4 follow. The last two cases, an unknown type and an impossible size, end the connection.
    const Case cases[] = {
        {"an empty message", Server::Packet(std::string(1, '\0') + good), "push 1\n"},
        {"a short response", Server::Packet(std::string("\5\1\1\1\1\1", 6) + good), "push 1\n"},
        {"a message longer than its packet", Server::Packet(good + "\x50\4abc"), "push 1\n"},
        {"half a length at the end", Server::Packet(good + "\xFF\1"), "push 1\n"},
        {"a negative length", Server::Packet(good + "\xFF\xFF\xFF\xFF\xFF\4"), "push 1\n"},
        {"a response of no known state", Server::Packet(Server::ResponseMessage(5, 1, "") + good), "push 1\n",
         "回调状态不存在 state=1"},
        {"no body", header(0) + header(-3) + Server::Packet(good), "push 1\n"},
        {"a message of no known type, whatever follows",
         Server::Packet(std::string("\1\2") + good) + Server::Packet(good),
         "disconnect GATE MessageReader::OnMessages() 序列化处理消息类型不存在 msgType=2 ",
         "序列化处理消息类型不存在 msgType=2"},
        {"a packet beyond all bounds", header(0x7FFFFFFF) + good,
         "disconnect GATE NetworkReceiver::ProcessNotThread(): receive error",
         "序列化错误，数组过大 2147489488"}};
    for (const Case& each : cases)
    {
        ConnectGate();
        gate.Send(each.bytes);
        std::string heard = HearNext() + "\n";
        if (!heard.starts_with("disconnect"))
        {
            gate.Push(Int(2));
            // HasFailure ends the loop once a wait has failed; otherwise a missing 'push 2' would
            // keep it running forever.
            while (heard.find("push 2") == std::string::npos && !HasFailure())
                heard += HearNext();
        }
        EXPECT_THAT(heard, testing::StartsWith(each.heard)) << each.name;
        if (each.error)
            TakeLog(each.error);
        if (heard.find("receive error") != std::string::npos)
            TakeLog("receive error");
    }
}

TEST_P(ConnectionTest, AFloodOfFaultsFillsNoLog)
{
    gate.Behave({});
    ConnectGate();
    const auto count = [this]
    {
        const std::vector<std::string> lines = log();
        return std::ranges::count_if(lines, [](const std::string& line)
                                     { return line.find("消息为空") != line.npos; });
    };
    // Each zero byte is a message of length 0, so this one packet holds 50,000 faults, of which at
    // most 10 may be logged.
    gate.Send(GameServer::Packet(std::string(50'000, '\0') + GameServer::PushMessage(Int(1))));
    EXPECT_EQ(HearNext(), "push 1");
    EXPECT_LE(count(), 10);

    std::string packets;
    for (int i = 0; i < 5000; ++i)
        packets += GameServer::Packet(std::string(1, '\0'));
    gate.Send(packets + GameServer::Packet(GameServer::PushMessage(Int(2))));
    EXPECT_EQ(HearNext(), "push 2");
    EXPECT_LE(count(), 500) << "some for each frame in which more arrived";
}

TEST_P(ConnectionTest, EndsWhenAResponseHandlerFails)
{
    ConnectGate();
    // The push comes before the response. A failing push handler is only logged, so the connection
    // lasts until the response handler fails, and that error becomes the text of the disconnect
    // event.
    Lua(R"(
        function M.onMessageInvoke() error('no such item') end
        function M.onMessage() error('a push may fail') end
        S.Send('IServer', 'push'))");
    EXPECT_THAT(HearNext(), testing::AllOf(HasSubstr("disconnect GATE"), HasSubstr("no such item")));
    TakeLog("a push may fail");
    TakeLog("no such item"); // from the engine
    TakeLog("no such item"); // and with the connection that it ended
}

TEST_P(ConnectionTest, HalfARequestOfAFailedHandlerIsNotSent)
{
    ConnectGate();
    // The handler fails between writing and sending. If its bytes were kept, the echo below would
    // return them first, and 'half a request' would be heard instead of 'whole'.
    Lua("function M.onMessage() hear('push') S.WriteString('half a request') error('a push may fail') end");
    gate.Push(Int(1));
    EXPECT_EQ(HearNext(), "push");
    TakeLog("a push may fail");
    Lua("S.WriteString('whole') S.Send('IEcho', 'echo')");
    EXPECT_EQ(HearNext(), "response 0 whole");
}

TEST_P(ConnectionTest, AHandlerMayEndItAll)
{
    ConnectGate();
    Lua("function M.onMessage() hear('push', S.ReadInt()) M:Reset() end");
    // Both pushes share a packet, so the second is still waiting when the first handler resets the
    // manager. It must be dropped, without a log entry about a misread message.
    gate.Send(GameServer::Packet(GameServer::PushMessage(Int(1)) + GameServer::PushMessage(Int(2))));
    EXPECT_EQ(HearNext(), "push 1");
    ExpectSilence();
    for (const std::string& line : log())
        EXPECT_THAT(line, testing::Not(HasSubstr("序列化异常")));
}

TEST_P(ConnectionTest, SystemCallbacksTakeTheirResponse)
{
    ConnectGate();
    // The first call gets state 0 and runs its normal callback, so onMessageInvoke does not hear
    // of it. The second gets state 2 but has no error callback, so its response goes to
    // onMessageInvoke.
    Lua(R"(
        M:NetworkInvoke('IEcho', 'echo', function() hear('normal') end, function() hear('error') end)
        S.WriteString('failed')
        M:NetworkInvoke('IEcho', 'fail', function() hear('normal') end))");
    WaitUntil([&] { return Lua("return #heard") == "2"; });
    EXPECT_EQ(Heard(), "normal\nresponse 2 failed");
    // Fills the receive stream by hand, because onMessageInvoke reads a string from it. Id 1001
    // belongs to the first call above, whose callback has already run.
    Lua("S.s_ReveiverByteStream:Clear() S.s_ReveiverByteStream:WriteString('again')");
    Lua("M:OnMessageInvoke(0, 1001)"); // a second response is nobody's but the scripts'
    EXPECT_EQ(Heard(), "response 0 again");
}

TEST_P(ConnectionTest, TellsNowAndThenThatNothingCanBeSent)
{
    Lua("S.Send('IEcho', 'echo')");
    // The steps add up to 5, 6, 11, 11.9, 12 and 12 s, with a failing send at each. Only those at
    // 6 and 12 s are told to scripts: one notice in six seconds, and none for the first failure.
    for (auto [seconds, expected] :
         {std::pair{5.0, ""}, {1.0, "invalid"}, {5.0, ""}, {0.9, ""}, {0.1, "invalid"}, {0.0, ""}})
    {
        Step(seconds);
        Lua("S.Send('IEcho', 'echo')");
        EXPECT_EQ(Heard(), expected) << seconds;
    }
    EXPECT_EQ(Lua("return S.messageSendId"), "1008"); // each request used up an id
}

TEST_P(ConnectionTest, TellsScriptsOfPauses)
{
    auto pause = [&](bool paused)
    {
        Application::SetPaused(paused);
        Step(0);
    };
    pause(true);
    pause(false);
    Step(2);
    EXPECT_EQ(Heard(), ""); // there is no connection
    ConnectGate();
    pause(true);
    EXPECT_EQ(Heard(), "pause true");
    pause(false);
    // The return is told with a delay of a second: 0.9 s is too early, 1.1 s is enough.
    Step(0.9);
    EXPECT_EQ(Heard(), "");
    Step(0.2);
    EXPECT_EQ(Heard(), "pause false");

    // Away again before the scripts have heard of the return.
    pause(true);
    pause(false);
    Step(0.5);
    // Half a second after the return its notice is still pending, and the new pause cancels it, so
    // 'pause false' does not come even 2 s later.
    pause(true);
    EXPECT_EQ(Heard(), "pause true\npause true");
    Step(2);
    EXPECT_EQ(Heard(), "");
}

TEST_P(ConnectionTest, CountsAndLogsForTheTools)
{
    using Network::NetworkDefine;
    Device::facts.developmentBuild = true;
    Step();
    ConnectGate();
    // Counting starts after the first of three requests, so the info by name covers two: 2 * 43 =
    // 86 bytes sent and 2 * 17 = 34 received. With onMessage nil, heard counts responses only.
    Lua(R"(
        P = native.Network.NetworkProfiler
        S.Send('IKeepActive', 'keepActive') -- on its way when counting begins
        P.Enabled = true
        native.Network.NetworkDefine.testlog = true
        M.onMessage = nil
        M.onMessageInvoke = function() hear('response') end
        for i = 1, 2 do S.Send('IKeepActive', 'keepActive') end)");
    std::string push = std::string("\x2A\0\0\3abc", 7);
    gate.Push(push);
    gate.Push("\x2B"); // too short for an id
    // The push without an id is counted under -1. It was sent last, so once it is there, push 42
    // has been counted too.
    WaitUntil([&] { return Lua("return #heard == 3 and P.allCallInfo[-1] ~= nil") == "true"; });
    EXPECT_EQ(Lua(R"(
        local info = P.allInvokeInfo['IKeepActive::keepActive']
        return info.p_CallNum .. ' ' .. info.p_ReqSize .. ' ' .. info.p_ReceiverSize)"),
              "2 86 34");
    EXPECT_EQ(Lua("return P.allCallInfo[42].p_CallNum .. ' ' .. P.allCallInfo[42].p_TotalReceiverSize"),
              "1 10");
    WaitUntil(
        [&] {
            return Lua("return P.totalSenderBytes >= 129") == "true";
        }); // answers may be quicker than the count
    // Three requests of 43 bytes: unlike the info by name, the total includes the one sent before
    // counting began.
    EXPECT_EQ(Lua("return P.totalSenderBytes"), "129");
    EXPECT_THAT(
        Lua("return P.ToOutinptString()"),
        testing::AllOf(HasSubstr("|     IKeepActive::keepActive       |   2                             |"),
                       HasSubstr("|     42                            |")));
    Result<std::string> lines =
        Files::ReadText(AssetManagement::AssetDefine::ExternalSDCardsPath() + NetworkDefine::logsPath);
    ASSERT_TRUE(lines);
    EXPECT_THAT(*lines, HasSubstr("<发送sendId=1002,identity=IKeepActive,operation=keepActive 发送大小:43>"));
    EXPECT_THAT(*lines, HasSubstr("<下推号:42 下推大小:10>"));
}
