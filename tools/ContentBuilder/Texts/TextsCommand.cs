/*
 * Prints a count for each language, or the bare keys of one language if the first word names it;
 * the texts come from content/lang below the working directory.
 */
namespace Vantrel.ContentBuilder;

/// <summary>"texts": lists for translators what still shows in English.</summary>
public static class TextsCommand
{
    public static int Run(CommandLine line)
    {
        // Capitals match the folder names, so "de" finds DE. English is refused as unknown,
        // because Untranslated leaves it out.
        string? wanted = line.Words.Count > 0 ? line.Words[0].ToUpperInvariant() : null;
        (string Language, string[] Keys)[] languages = [.. new LanguageJob("content/lang").Untranslated()];
        if (wanted is not null && !languages.Any(known => known.Language == wanted))
            throw new ContentException($"No language is called '{wanted}'. There are {string.Join(", ", languages.Select(static known => known.Language))}.");

        foreach ((string language, string[] keys) in languages)
        {
            if (wanted is null)
                Console.WriteLine($"{language}: {keys.Length} texts without a translation");
            else if (wanted == language)
                Console.WriteLine(string.Join('\n', keys));
        }

        return 0;
    }
}
