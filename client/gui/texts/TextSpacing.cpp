/*
 * Spaces out text by moving the quad of each character sideways by the spacing times its column,
 * so that the first character of a line stays in place and a negative spacing draws the others
 * closer.
 */
#include "client/gui/texts/TextSpacing.h"

#include "client/gui/base/Beside.h"
#include "engine/io/Utf8.h"
#include "engine/objects/LiveField.h"
#include "engine/objects/Log.h"

REGISTER(TextSpacing, MeshEffect)
{
    LiveField<&TextSpacing::_textSpacing, &MeshEffect::Refresh>(c, "_textSpacing");
    c.Property<[](TextSpacing& self) { return Beside(self, self.text); },
               [](TextSpacing& self, Ref<Text> text) { self.text = std::move(text); }>("text");
}

void TextSpacing::ModifyMesh(GraphicMesh& mesh)
{
    if (mesh.vertices.empty())
        return;
    if (!Beside(*this, text))
        return Log::Warning("Missing Text component");
    // A text has one quad per character. Only line feeds start a new line here, not wrapping.
    const std::string& characters = text->text();
    int column = 0;
    for (std::size_t at = 0, quad = 0; at < characters.size() && quad + 4 <= mesh.vertices.size(); quad += 4)
    {
        // With a spacing of 2, the quads for "ab", a line feed and "c" move by 0, 2, 4 and 0: the
        // line feed has a quad, too.
        for (std::size_t corner = quad; corner < quad + 4; ++corner)
            mesh.vertices[corner].position.x += _textSpacing * static_cast<float>(column);
        column = Utf8::Next(characters, at) == '\n' ? 0 : column + 1;
    }
}
