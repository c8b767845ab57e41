using System.Text.RegularExpressions;

namespace Vantrel.ContentBuilder;

/// <summary>Checks that the texts exist to which other files refer: otherwise players would read the key. Makes no files.</summary>
/// <param name="texts">The folder with the English texts.</param>
/// <param name="files">The files that refer to texts.</param>
public sealed partial class TextKeyJob(string texts, IReadOnlyList<string> files) : ContentJob
{
    public override string Name => "text-keys";
    public override int Version => 1;
    public override IReadOnlyList<string> Inputs => [.. files, .. TextFiles];
    public override float TypicalSeconds => 0.1f;

    private IEnumerable<string> TextFiles => Directory.EnumerateFiles(texts, "*.txt").Order(StringComparer.Ordinal);

    public override void Build(JobOutput output)
    {
        HashSet<string> known = [.. TextFiles.SelectMany(static file => LanguageFile.Read(file).Texts).Select(static text => text.Key)];
        foreach (string file in files)
        {
            string source = File.ReadAllText(file);
            if (KeyOfText().Matches(source).FirstOrDefault(key => !known.Contains(key.Value)) is { } unknown)
                throw new ContentException($"There is no text '{unknown.Value}' in {texts}. Add it there, or name another one.", file,
                    source.AsSpan(0, unknown.Index).Count('\n') + 1);
        }
    }

    [GeneratedRegex("""(?<="(description|textKey|localizeTableKey)"\s*:\s*")[^"]+""")]
    private static partial Regex KeyOfText();
}
