/*
 * Gives a test its own set of file roots inside a scratch folder and takes them away afterwards.
 * SetUp points Files at the folders, resets AssetDefine and puts settings and preferences in
 * place; TearDown restores the roots that were there before. Derived fixtures add files through
 * WriteFile and WritePackage and wait for connections with WaitUntil.
 */
#pragma once

#include "client/core/AssetDefine.h"
#include "engine/io/Files.h"
#include "engine/io/Preferences.h"
#include "tests/support/Fixture.h"
#include "tests/support/ScratchFolder.h"

/// A client just started, in folders of its own, with the settings of the demo.
class ClientTest : public FrameTest
{
protected:
    void SetUp() override
    {
        FrameTest::SetUp();
        Files::SetRoots({.programData = folder / "program",
                         .package = folder / "package",
                         .persistentData = folder / "data",
                         .privateFolder = folder / "private",
                         .album = folder / "album"});
        AssetManagement::AssetDefine::Reset();
        for (const char* name : {"program", "package", "data", "private", "album"})
            ASSERT_TRUE(Files::CreateFolders(folder / name));
        static const std::string s_settings = *Files::ReadText("content/demo/client.settings");
        WritePackage("client.settings", s_settings); // tests may leave the folder of the first one
        ASSERT_TRUE(Preferences::Open(folder / "preferences"));
    }
    void TearDown() override
    {
        // Runs first, so whatever the base shuts down still sees the folders of the test.
        FrameTest::TearDown();
        Files::SetRoots(m_before);
        AssetManagement::AssetDefine::Reset();
    }

    static void WriteFile(const std::string& path, std::string_view content)
    {
        ASSERT_TRUE(Files::CreateFoldersFor(path));
        ASSERT_TRUE(Files::Write(path, content));
    }
    void WritePackage(const std::string& name, std::string_view content)
    {
        WriteFile(folder / "package/" + name, content);
    }
    /// Frames in real time, for what comes over a connection.
    void WaitUntil(const std::function<bool()>& condition)
    {
        // Gives up after 20000 rounds, at least 20 seconds. The game's clock moves a millisecond
        // per round, alongside the real one.
        for (int i = 0; i < 20000 && !condition(); ++i)
        {
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
            Step(0.001);
        }
        // The condition is asked once more here, so it must bear repeated calls. A failure leaves
        // only this function, and the test goes on.
        ASSERT_TRUE(condition());
    }

    ScratchFolder folder;

private:
    // Taken when the fixture is constructed, before SetUp replaces the roots.
    const Files::Roots m_before = Files::roots();
};
