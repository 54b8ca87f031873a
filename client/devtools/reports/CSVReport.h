#pragma once

#include "engine/objects/State.h"
#include "engine/objects/Type.h"

/// A table of a build's asset files, one line each, which is written to a CSV file. There is one at a time.
class CSVReport : public Counted
{
    REGISTERED(CSVReport)

public:
    static constexpr std::size_t line_length = 12; ///< cells, of which the last has no column

    /// Begins a new report that will lie in this folder.
    static void Init(const std::string& folder, const std::string& fileNamePre = {});
    static void WriteTitle();
    static void ClearCache();
    static bool AnyCache(const std::string& path);
    static void SetFileNamePre(const std::string& prefix);
    /// Writes the file and shows its folder. What goes wrong is logged.
    static void Output();

    static const std::string& csvStr() { return s_text; }
    static std::int32_t lineCount() { return s_lineCount; }

protected:
    static inline State<std::string> s_text;
    static inline State<std::int32_t> s_lineCount = 0;
    static inline State<std::map<std::string, std::string>> line_cache; ///< lines by the path of their asset
    static inline State<std::string> reporttPath;
    static inline State<std::string> s_fileNamePre;
};

/// A line of it, filled cell by cell.
class CSVLine : public CSVReport
{
    REGISTERED(CSVLine)

public:
    CSVLine() = default;
    /// With `init`, what the path tells is filled in.
    explicit CSVLine(const std::string& path, bool init = true);

    void SplitPath(const std::string& path);
    void SetPath(const std::string& value);
    // Without a value, from the path.
    void SetFolderName(const std::string& value = {});
    void SetFileType(const std::string& value = {});

    void SetType(const std::string& value) { SetValue(Index("type"), value); }
    void SetSize(const std::string& value) { SetValue(Index("texsize"), value); }
    void SetVert(const std::string& value) { SetValue(Index("vert"), value); }
    void SetTriangle(const std::string& value) { SetValue(Index("tri"), value); }
    void SetMemory(const std::string& value) { SetValue(Index("memory"), value); }
    void SetLength(const std::string& value) { SetValue(Index("length"), value); }
    void SetCompress(const std::string& value) { SetValue(Index("compress"), value); }

    void SetValue(std::int32_t index, const std::string& value);
    /// Of the column with that key; an unknown one is the unnamed column.
    static std::int32_t Index(const std::string& key);
    /// The nearest folder above the file that says more than what kind of file lies in it.
    static std::string GetFolderName(const std::string& path);

    /// Adds the line, or another text in its place, to the report.
    void ApplyLine(const std::string& path = {}, const std::string& text = {});

private:
    std::array<std::string, line_length> line;
    static inline State<std::vector<std::string>> pathNode; ///< of the line made last
};
