namespace Vantrel.ContentBuilder;

/// <summary>"texts": tells translators what still shows in English.</summary>
public static class TextsCommand
{
    public static int Run(CommandLine line)
    {
        string? wanted = line.Words.Count > 0 ? line.Words[0] : null;
        foreach ((string language, string[] keys) in new LanguageJob("content/lang").Untranslated())
        {
            if (wanted is null)
                Console.WriteLine($"{language}: {keys.Length} texts without a translation");
            else if (wanted == language)
                Console.WriteLine(string.Join('\n', keys));
        }

        return 0;
    }
}
