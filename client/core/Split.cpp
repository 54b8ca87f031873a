/*
 * Cuts a text by searching for one mark after another.
 */
#include "client/core/Split.h"

#include <algorithm>

std::vector<std::string_view> Split(std::string_view text, char mark)
{
    std::vector<std::string_view> pieces;
    // Reaching text.size() still counts: "a," gives "a" and "", an empty text one empty piece.
    for (std::size_t start = 0; start <= text.size();)
    {
        std::size_t end = std::min(text.find(mark, start), text.size());
        pieces.push_back(text.substr(start, end - start));
        start = end + 1;
    }
    return pieces;
}
