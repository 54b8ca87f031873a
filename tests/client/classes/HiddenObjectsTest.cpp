#include "engine/io/Text.h"
#include "engine/rendering/textures/Picture.h"
#include "tests/client/Absurd.h"
#include "tests/client/Description.h"
#include "tests/client/PackageAssets.h"
#include "tests/engine/ui/UIFixture.h"

#include <regex>

namespace
{
/// What these do begins when their object is shown next, so it matters that it was told before.
const std::set<std::string_view> c_tellsOfShowing{
    "XGUI::XScaleTween.playAutomatically", "ParticleSystem.playsOnActivation", "ParticleSystem.Stop",
    "ParticleSystem.Pause", "ParticleSystem.Simulate", "AnimLoop.m_AnimLoopType", "AnimLoop.offset",
    "AnimLoop.time", "XGUI::XScrollRect.inertia", "XGUI::XScrollRect.originInertia",
    "XGUI::XVideoHelper.assetName",
    // Always so once it is shown.
    "XGUI::XJoystickButton.ButtonName", "XGUI::EmojiText::XInlineText.alignByGeometry",
    "XGUI::EmojiText::XInlineText.supportRichText", "XSCameraFollow.SimpleControll",
    "XSCameraFollow.m_RotateAngles", "WXAudioSourceEx.OnEnablePaly", "TinyGame::TEventBlock.TriggerType",
    "TinyGame::TStoryBlock.storyTriggerType", "XSQteStory.isSuceess", "XStoryAvatarControl.needEvaluate",
    // What it runs is known once it is shown, and its row of blocks begins it only then.
    "TinyGame::TEventBlock.Init",
    // They hide their object, which the test shows again.
    "Trigger.Dead", "CameraRotateFarTrigger.Dead", "FogTrigger.Dead", "FogTrigger.Execute",
    "ObjActiveTrigger.Dead", "PlayEffectTrigger.Dead", "TriggerFaceTo.Dead",
    // Those of the test stand beside each other, and the last one that is pressed rules the others out.
    "XGUI::XVoiceToggle.ChageValue",
    // A warning tells scripts that it only loads while it is shown.
    "StoryComponent.LoadAsset",
    // Nobody would see it.
    "SystemTipGUI.Add", "ImageExtensionUtil.ApplyScreenCapturer"};

/// What they read from their surroundings when they are shown, or on the way to where they were told.
const std::set<std::string_view> c_measured{"HeapTailDiff", "oldColor", "currentDist", "curSysFog",
                                            "curheightFog"};

/// There is one of each in a program, and the others would not know of it.
bool IsAlone(const Class& record)
{
    static const std::regex c_names(
        "Manager$|Queue$|^LuaEnvironment$|Launch|Download|^XEditorScene$|^XProjShadow$");
    return std::regex_search(std::string(record.name()), c_names);
}

/// Scripts fill pages and figures before they show them: what they tell a component counts the same on a hidden object.
class HiddenObjectsTest : public UITestOf<PackageAssetsTest>
{
protected:
    void SetUp() override
    {
        UITestOf<PackageAssetsTest>::SetUp();
        LuaState::Set("parent", Ref<Transform>(canvas->transform()));
        Offer({{"hello.png", Pictures::EncodePng(1, 1, std::vector<Color32>(1))}});
        Absurd::Learn();
        Lua(R"(
            begin(1)
            local samples = {number = 2, text = "hello.png", callback = function() end, Vector2 = native.Vector2(3, 4),
                             Vector3 = native.Vector3(3, 4, 5), Vector4 = native.Vector4(1, 2, 3, 4),
                             Color = native.Color(0.5, 0.25, 1, 1)}
            function give(kind, before)
                if kind == "bool" then return not before end
                if kind:sub(1, 5) == "list " then return {} end
                return samples[kind]
            end
            --- What can be told to one of them.
            function tellable(class)
                local list = {}
                for _, member in ipairs(members[class]) do
                    if not member.isStatic and not (member.isProperty and give(member[1] or "") == nil) then
                        list[#list + 1] = member
                    end
                end
                return list
            end
            function make(class, isShown)
                local object = native.SceneObject("it", parent)
                object:SetActive(isShown)
                return object:AddComponent(class)
            end
            --- Gives the error, if there is one.
            function tell(it, member)
                local isFine, message = use(it, member)
                return isFine and "" or tostring(message)
            end)");
    }

    /// The same is done to three objects, of which two are shown: what differs between those says nothing.
    struct Tried
    {
        std::string member;
        std::array<Ref<Component>, 3> things;
        std::array<std::string, 3> errors;
    };

    std::string Compare(const Tried& tried)
    {
        std::string found;
        if (tried.errors[0].empty() && !tried.errors[2].empty())
            found += tried.errors[2] + '\n';
        std::array<std::istringstream, 3> read;
        for (int i = 0; i < 3; ++i)
            if (tried.things[i])
                read[i].str(Description::Of(*tried.things[i]) +
                            Description::Of(*tried.things[i]->transform()));
        for (std::array<std::string, 3> lines; std::getline(read[0], lines[0]);)
        {
            std::getline(read[1], lines[1]);
            std::getline(read[2], lines[2]);
            if (lines[0] == lines[1] && lines[0] != lines[2] &&
                !c_measured.contains(lines[0].substr(0, lines[0].find('='))))
                found += lines[2] + ", not " + lines[0] + '\n';
        }
        return found.empty() ? found : "after " + tried.member + ": " + found;
    }
};
} // namespace

TEST_F(HiddenObjectsTest, ComponentsTakeWhatScriptsTellThem)
{
    Log::SetSink([](Log::Level, std::string_view) {});
    for (const Class* record : Class::All())
    {
        if (!record->Is(ClassOf<Component>()) || record->isAbstract() || record->Is(ClassOf<Transform>()) ||
            IsAlone(*record))
            continue;
        LuaState::Set("class", std::string(record->name()));
        const int count = std::stoi(Lua("list = tellable(class) return #list"));
        std::vector<Tried> all;
        for (int i = 1; i <= count; ++i)
        {
            Lua(Format("member = list[{0}]", i));
            const std::string name = Lua("return member.name");
            if (c_tellsOfShowing.contains(std::string(record->name()) + '.' + name))
                continue;
            Tried& tried = all.emplace_back(Tried{name});
            for (int object = 0; object < 3; ++object)
            {
                Lua(object < 2 ? "it = make(class, true)" : "it = make(class, false)");
                tried.things[object] = LuaState::Get<Ref<Component>>("it");
                tried.errors[object] = Lua("return tell(it, member)");
            }
            if (tried.things[2])
                tried.things[2]->sceneObject()->SetActive(true);
        }
        Steps(3);
        std::string found;
        for (const Tried& tried : all)
        {
            found += Compare(tried);
            for (const Ref<Component>& thing : tried.things)
                if (thing)
                    DestroyNow(thing->sceneObject());
        }
        EXPECT_EQ(found, "") << record->name();
        Step();
    }
}
