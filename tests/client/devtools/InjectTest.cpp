// Scripts from a developer's machine run only with a developer's signature.

#include "client/core/ClientSettings.h"
#include "engine/device/Device.h"
#include "engine/io/Digest.h"
#include "tests/client/devtools/OverlayFixture.h"
#include "tools/server/WebServer.h"

#include <openssl/evp.h>

namespace
{
// Plays both the developer and the developer's machine: each test has its own key pair, puts the
// public half into the client settings, signs scripts with the private half and serves them over
// HTTP to the debug page.
class InjectTest : public OverlayTest
{
protected:
    void SetUp() override
    {
        OverlayTest::SetUp();
        Device::facts.developmentBuild = true;
        // A raw Ed25519 public key has 32 bytes. The call reads size as the room in the buffer and
        // writes the length back.
        std::string raw(32, '\0');
        std::size_t size = raw.size();
        EVP_PKEY_get_raw_public_key(m_key.get(), reinterpret_cast<unsigned char*>(raw.data()), &size);
        WritePackage("client.settings", R"({"injectKey": ")" + ToBase64(raw) + "\"}");
        // The settings must be read again after the file is written, or the client would go on
        // with the key it had before.
        ClientSettings::Refresh();
    }
    void TearDown() override
    {
        OverlayTest::TearDown();
        // The settings are static and outlive the fixture, so they are read once more after the
        // base has cleaned up.
        ClientSettings::Refresh();
    }

    std::string Sign(const std::string& script) const
    {
        const std::unique_ptr<EVP_MD_CTX, decltype(&EVP_MD_CTX_free)> work(EVP_MD_CTX_new(),
                                                                           &EVP_MD_CTX_free);
        // An Ed25519 signature has 64 bytes.
        std::string signature(64, '\0');
        std::size_t size = signature.size();
        // Ed25519 takes no separate digest, hence the null, and it signs the whole message in one
        // call instead of by updates.
        EVP_DigestSignInit(work.get(), nullptr, nullptr, nullptr, m_key.get());
        EVP_DigestSign(work.get(), reinterpret_cast<unsigned char*>(signature.data()), &size,
                       reinterpret_cast<const unsigned char*>(script.data()), script.size());
        // The signature covers the script without this first line. To Lua the line is a comment,
        // so the text stays a valid script.
        return "-- signed: " + ToBase64(signature) + "\n" + script;
    }
    void Inject(const std::string& reply)
    {
        // Port 0 lets the system choose a free port, so the address is known only once the server
        // exists. The field gets it without the seven characters of the scheme prefix.
        WebServer server(0);
        server.Add("/res/Inject/LuaMain.lua",
                   [reply](const HttpRequest&) { return HttpReply{.body = reply}; });
        SceneObject* page = OpenPage("DebugPage");
        At<InputField>(page, "InjectBtn/InputField").setText(server.address().substr(7));
        Click(At<Button>(page, "InjectBtn"));
        WaitUntil([&] { return !server.requests().empty(); });
        // A request seen by the server does not mean that its reply was handled. These rounds of
        // frames and short sleeps give the reply time to arrive while the server is still alive.
        for (int i = 0; i < 50; ++i)
            WaitUntil([] { return true; }), Step(0.001),
                std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }

private:
    static EVP_PKEY* NewKey() { return EVP_PKEY_Q_keygen(nullptr, nullptr, "ED25519"); }
    const std::unique_ptr<EVP_PKEY, decltype(&EVP_PKEY_free)> m_key{NewKey(), &EVP_PKEY_free};
};

TEST_F(InjectTest, RunsSignedScriptsOnly)
{
    // The script counts its own runs, so a second run would show as 2.
    const std::string signedScript = Sign("count = (count or 0) + 1");
    Inject(signedScript);
    EXPECT_EQ(Lua("return count"), "1");

    std::string changed = signedScript;
    // The script now ends in "+ 2" under the signature made for "+ 1"; if it ran, count would
    // become 3.
    changed.back() = '2';
    std::string otherSignature = signedScript;
    // The prefix takes indexes 0 to 10, so index 15 is the fifth character of the encoded
    // signature.
    otherSignature[15] ^= 1;
    for (const std::string& reply :
         {changed, otherSignature, std::string("count = 5"), std::string("-- signed: ")})
    {
        Inject(reply);
        TakeLog("not signed by a developer");
        EXPECT_EQ(Lua("return count"), "1") << reply;
    }
    WritePackage("client.settings", "{}"); // no key, no scripts
    ClientSettings::Refresh();
    // The same script that ran at first is refused once the settings hold no key.
    Inject(signedScript);
    TakeLog("not signed by a developer");
    EXPECT_EQ(Lua("return count"), "1");
}
} // namespace
