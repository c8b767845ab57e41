/*
 * Merges the text files of each language folder into one table per language, with the keys of
 * English in all of them. Build first looks up the characters of the texts in the fonts, then
 * reads English, and then reads the other languages against it, so a stray key or a wrong
 * placeholder stops the build with file and line. Untranslated takes the same path through Read
 * but writes nothing; it yields the keys that a language lacks. Both start from the folders on
 * disk, so a new folder is a new language.
 */
using System.Text;

namespace Vantrel.ContentBuilder;

/// <summary>
/// Makes the language tables from <c>content/lang/&lt;code&gt;/&lt;area&gt;.txt</c>. English has every text; where another language has none yet, it
/// shows the English one.
/// </summary>
/// <param name="fonts">Jobs that fetch further faces, in which the characters of the texts are looked up.</param>
public sealed class LanguageJob(string folder, params FontJob[] fonts) : ContentJob
{
    /// <summary>
    /// Serves as folder name and is compared exactly with the names in Languages, so the folder
    /// must be in capitals too.
    /// </summary>
    private const string Reference = "EN";

    /// <summary>File of the texts that are the same in every language.</summary>
    private const string NeutralArea = "neutral.txt";

    public override string Name => "lang";
    public override int Version => 2;
    public override IReadOnlyList<string> Inputs => [.. Languages.SelectMany(FilesOf)];
    /// <summary>
    /// CheckLetters opens the faces that these jobs have put out, so they have to be built before
    /// this one.
    /// </summary>
    public override IReadOnlyList<ContentJob> Needs => fonts;
    public override float TypicalSeconds => 0.1f;

    private IEnumerable<string> Languages => Directory.EnumerateDirectories(folder).Select(path => Path.GetFileName(path)).Order(StringComparer.Ordinal);

    public override void Build(JobOutput output)
    {
        // Runs before the first table is written, so a character without a glyph leaves no tables
        // behind.
        CheckLetters(output);
        Dictionary<string, string> english = Read(Reference, null);
        foreach (string language in Languages)
        {
            Dictionary<string, string> texts = language == Reference ? english : Read(language, english);
            var table = new StringBuilder();
            // Goes through the English keys, not those of the language. With a=Tank and b=Gun in
            // English and only a=Panzer in the other, the table gets a=Panzer and b=Gun. An empty
            // translation, "a=", counts as present and stays empty.
            foreach ((string key, string text) in english)
                table.Append(key).Append('=').Append(texts.GetValueOrDefault(key, text)).Append('\n');
            output.Write($"data/lang/Lang_{language}", Encoding.UTF8.GetBytes(table.ToString()));
        }
    }

    /// <summary>The keys that still show in English, for each other language.</summary>
    public IEnumerable<(string Language, string[] Keys)> Untranslated()
    {
        Dictionary<string, string> english = Read(Reference, null);
        // Keys of the neutral file are taken out, since no language is expected to translate them.
        // The English folder must have that file, or reading it fails.
        string[] toTranslate = [.. english.Keys.Except(LanguageFile.Read(Path.Combine(folder, Reference, NeutralArea)).Texts.Select(text => text.Key))];
        foreach (string language in Languages.Where(language => language != Reference))
            yield return (language, [.. toTranslate.Except(Read(language, english).Keys)]);
    }

    private void CheckLetters(JobOutput output)
    {
        // Keeps only the faces among the files of the font jobs, which also write licences. If
        // there are none, FontCoverage lets Asian characters pass.
        using var letters = new FontCoverage(fonts.SelectMany(output.FilesOf).Select(output.PathOf).Where(path => path.EndsWith(".ttf")));
        foreach (LanguageFile file in Inputs.Select(LanguageFile.Read))
        {
            foreach ((string key, string text, int line) in file.Texts)
            {
                if (letters.FirstMissing(text) is { } letter)
                    throw new ContentException(
                        $"No font of the game has the character '{letter}' (U+{letter.Value:X4}) of '{key}'. Take another one, or add a face to content/fonts.",
                        file.Path, line);
            }
        }
    }

    private IEnumerable<string> FilesOf(string language) => Directory.EnumerateFiles(Path.Combine(folder, language), "*.txt").Order(StringComparer.Ordinal);

    /// <param name="english">The English texts, for comparison; null while these themselves are read.</param>
    private Dictionary<string, string> Read(string language, Dictionary<string, string>? english)
    {
        var texts = new Dictionary<string, string>();
        foreach (LanguageFile file in FilesOf(language).Select(LanguageFile.Read))
        {
            foreach ((string key, string text, int line) in file.Texts)
            {
                // Covers all files of the language together, so two areas cannot share a key
                // either.
                if (!texts.TryAdd(key, text))
                    throw new ContentException($"The key '{key}' is in {language} twice.", file.Path, line);
                if (english is not null)
                    Compare(key, text, english, file.Path, line);
            }
        }

        return texts;
    }

    private static void Compare(string key, string text, Dictionary<string, string> english, string path, int line)
    {
        if (!english.TryGetValue(key, out string? original))
            throw new ContentException($"The key '{key}' has no English text. Is it spelled as there?", path, line);
        // Compares sets, so a translation may reorder or repeat placeholders: "{1}: {0} {0}" fits
        // "{0} of {1}". The format belongs to the placeholder, so "{0:N1}" does not fit "{0}".
        if (!LanguageFile.PlaceholdersOf(text).SetEquals(LanguageFile.PlaceholdersOf(original)))
            throw new ContentException($"'{key}' must have the places of the English text, '{original}'.", path, line);
    }
}
