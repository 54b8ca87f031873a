// uses client/scene
// Texts of a busy chat: what its pictures cost when one line changes, and a long text with markup.

#include "bench/Measure.h"
#include "client/gui/texts/LRichText.h"
#include "client/gui/texts/XInlineText.h"
#include "engine/objects/Frame.h"
#include "engine/ui/Canvas.h"

using namespace XGUI;
using namespace XGUI::EmojiText;

namespace
{
Transform& NewCanvas()
{
    return *SceneObject::Make("canvas")->AddComponent<Canvas>()->transform();
}

void ChangeALine()
{
    SceneObject& chat = *SceneObject::Make("chat", &NewCanvas());
    // The chat is inactive while it is put together, so that the manager has its list of sprite
    // graphics before it is switched on.
    chat.SetActive(false);
    auto* pictures = SceneObject::Make("pictures", chat.transform())->AddComponent<SpriteGraphic>();
    pictures->m_spriteAsset = New<SpriteAsset>();
    pictures->m_spriteAsset->ListSpriteGroup = {{"smile", {SpriteInfor()}}};
    chat.AddComponent<XInlineManager>()->_spriteGraphics = {pictures};
    chat.SetActive(true);
    const std::string smiles = "&smile#0&&smile#0&&smile#0&&smile#0&&smile#0&";
    std::vector<XInlineText*> lines;
    for (int i = 0; i < 100; ++i)
    {
        lines.push_back(SceneObject::Make("line", chat.transform())->AddComponent<XInlineText>());
        lines.back()->setFont(Font::Packaged());
        lines.back()->setText("你好" + smiles);
    }
    auto* plain = SceneObject::Make("plain", &NewCanvas())->AddComponent<Text>();
    plain->setFont(Font::Packaged());

    int turn = 0;
    auto changeLine = [&]
    {
        // The lines were made with "你好", and the first call raises turn to 1 and writes "再见", so
        // it is a real change.
        lines[50]->setText((++turn % 2 ? "再见" : "你好") + smiles);
        Frame::Run(0.02);
    };
    auto changePlain = [&]
    {
        // As many characters as the line has with its placeholders.
        plain->setText((++turn % 2 ? "再见" : "你好") + std::string(125, '.'));
        Frame::Run(0.02);
    };
    // Each runs once before the measurement, which keeps the work of a first change out of the
    // ratio.
    changeLine();
    changePlain();
    Report("a frame in which one of 100 lines with pictures changes, against one with a plain text",
           Ratio(changeLine, changePlain), 3);
    // A picture is a quad of four vertices: 100 lines of five smiles come to 2,000 vertices, or
    // 500 pictures, if all are drawn.
    std::printf("  %.1f us with %zu pictures\n", SecondsFor(changeLine) * 1e6,
                pictures->mesh().vertices.size() / 4);
}

void LayOutALongText()
{
    auto* rich = SceneObject::Make("rich", &NewCanvas())->AddComponent<LRichText>();
    rich->font = Font::Packaged();
    std::string markup, characters;
    for (int i = 0; i < 10; ++i)
    {
        // The sentence has 50 characters, so ten of them make the 500 of the report. Those with an
        // odd i, five in all, are wrapped in a tag, while characters gets the bare words of all
        // ten.
        const std::string words = "The quick brown fox jumps over the lazy dog, once.";
        markup += i % 2 ? "<lab color=#f00 isOutLine=true txt=\"" + words + "\" />" : words;
        characters += words;
    }
    rich->setText(markup);
    // Counted after the first layout and compared after the many that Ratio runs: a layout that
    // left old children behind would show as a higher number.
    const int children = rich->transform()->childCount();
    Ref<TextMeasurer> measurer = New<TextMeasurer>();
    TextSettings settings{.font = Font::Packaged(), .fontSize = 20, .extents = {300, 1000}};
    Report("a rich text of 500 characters, against measuring them as a plain one",
           Ratio([&] { rich->setText(markup); }, [&] { measurer->Populate(characters, settings); }), 4);
    ReportCount("its children after many layouts", rich->transform()->childCount(), children);
    std::printf("  %.1f us for %d children\n", SecondsFor([&] { rich->setText(markup); }) * 1e6, children);
}
} // namespace

int main()
{
    ChangeALine();
    LayOutALongText();
    return Verdict();
}
