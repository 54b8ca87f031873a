/*
 * Decodes PNG files through libpng and encodes pixels through its simplified write interface. A
 * reader keeps its libpng structures, the unread bytes and the error text in one heap object,
 * whose address libpng hands back to the callbacks. ReadHeader must succeed before the size, the
 * alpha query or ReadPixels are of use. Both reading steps return false on an error and leave its
 * text behind, while WritePng throws.
 */
#include "engine/rendering/textures/PngFile.h"

#include <csetjmp>

#include <png.h>

// The library reports errors by a long jump, which runs no destructors: the functions that set one up own nothing
// but plain values, and what has to live through it lies in the state.

struct PngReader::State
{
    png_structp png = nullptr;
    png_infop info = nullptr;
    // Bytes not consumed yet. This is a view, so the file's memory must outlive the reading.
    ByteView rest;
    std::string error;
    std::vector<png_bytep> rows;

    static void Fail(png_structp png, png_const_charp message)
    {
        // The message is copied before the jump, as its buffer may not survive it. libpng does not
        // allow an error handler to return, so control goes to the setjmp of the step that is
        // running.
        static_cast<State*>(png_get_error_ptr(png))->error = message;
        png_longjmp(png, 1);
    }
    static void Read(png_structp png, png_bytep to, std::size_t count)
    {
        auto& state = *static_cast<State*>(png_get_io_ptr(png));
        // libpng relies on getting exactly `count` bytes, so a shorter rest has to be an error and
        // not a partial read.
        if (count > state.rest.size())
            png_error(png, "the file ends too early");
        std::copy_n(state.rest.data(), count, to);
        state.rest = ByteView(state.rest.data() + count, state.rest.size() - count);
    }
};

PngReader::PngReader(ByteView file) : m_state(std::make_unique<State>())
{
    m_state->rest = file;
    m_state->png =
        png_create_read_struct(PNG_LIBPNG_VER_STRING, m_state.get(), &State::Fail, [](auto, auto) {});
    m_state->info = png_create_info_struct(m_state->png);
    png_set_read_fn(m_state->png, m_state.get(), &State::Read);
}

PngReader::~PngReader()
{
    png_destroy_read_struct(&m_state->png, &m_state->info, nullptr);
}

bool PngReader::ReadHeader()
{
    png_structp png = m_state->png;
    // setjmp gives 0 at first and 1 when Fail jumps back. Each step sets its own target, because a
    // jump into a function that has already returned is undefined.
    if (setjmp(png_jmpbuf(png)))
        return false;
    png_read_info(png, m_state->info);
    return true;
}

int PngReader::width() const
{
    return static_cast<int>(png_get_image_width(m_state->png, m_state->info));
}

int PngReader::height() const
{
    return static_cast<int>(png_get_image_height(m_state->png, m_state->info));
}

bool PngReader::hasAlpha() const
{
    // Palette, grey and RGB images can carry transparency in a tRNS chunk without having an alpha
    // channel.
    return png_get_color_type(m_state->png, m_state->info) & PNG_COLOR_MASK_ALPHA ||
           png_get_valid(m_state->png, m_state->info, PNG_INFO_tRNS);
}

std::int64_t PngReader::storedSize() const
{
    // Bytes per row follow the file's own form only until ReadPixels updates the info; after that
    // they are those of four-byte pixels. An 8-bit RGB image of 3 x 2 gives 9 * 2 = 18. The
    // product is taken in 64 bits.
    return std::int64_t(png_get_rowbytes(m_state->png, m_state->info)) * height();
}

const std::string& PngReader::error() const
{
    return m_state->error;
}

bool PngReader::ReadPixels(Color32* pixels)
{
    png_structp png = m_state->png;
    m_state->rows.resize(height());
    // PNG stores the top row first, the caller wants the lowest first. With a height of 3, row 0
    // of `pixels` receives the file's row 2.
    for (int y = 0; y < height(); ++y)
        m_state->rows[height() - 1 - y] = reinterpret_cast<png_bytep>(pixels + std::size_t(y) * width());
    if (setjmp(png_jmpbuf(png)))
        return false;
    // Whatever the file holds comes out as four bytes a pixel, colours as they are.
    png_set_expand(png);
    // The conversions must all be requested before png_read_update_info, which works out the new
    // row size. 16-bit channels shrink to 8, grey becomes RGB, and 255 is added as alpha only
    // where there is none.
    png_set_scale_16(png);
    png_set_gray_to_rgb(png);
    png_set_add_alpha(png, 255, PNG_FILLER_AFTER);
    png_set_interlace_handling(png);
    png_read_update_info(png, m_state->info);
    // Guards the caller's buffer: a row 5 pixels wide must be exactly 20 bytes, or libpng would
    // write past the row.
    if (png_get_rowbytes(png, m_state->info) != std::size_t(width()) * sizeof(Color32))
        png_error(png, "its pixels have an unknown form");
    png_read_image(png, m_state->rows.data());
    // Reads on to the end of the file, so damage behind the pixels also fails, though `pixels` is
    // already filled by then.
    png_read_end(png, nullptr);
    return true;
}

std::string WritePng(int width, int height, const Color32* pixels, bool withAlpha)
{
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    image.width = width;
    image.height = height;
    image.format = withAlpha ? PNG_FORMAT_RGBA : PNG_FORMAT_RGB;

    std::vector<std::uint8_t> opaque;
    const void* rows = pixels;
    std::size_t count = std::size_t(width) * height;
    if (!withAlpha)
    {
        opaque.resize(count * 3);
        // Drops every fourth byte, which relies on r, g and b lying next to each other in Color32.
        for (std::size_t i = 0; i < count; ++i)
            std::copy_n(&pixels[i].r, 3, &opaque[i * 3]);
        rows = opaque.data();
    }
    // A negative stride takes the rows from the lowest to the highest.
    int stride = -width * (withAlpha ? 4 : 3);
    // An upper bound for the encoded file. The write call replaces `size` by the real length, to
    // which the string is cut afterwards.
    png_alloc_size_t size = PNG_IMAGE_PNG_SIZE_MAX(image);
    std::string file(size, '\0');
    if (!png_image_write_to_memory(&image, file.data(), &size, 0, rows, stride, nullptr))
        throw std::runtime_error(std::string("The picture cannot be encoded: ") + image.message);
    file.resize(size);
    return file;
}
