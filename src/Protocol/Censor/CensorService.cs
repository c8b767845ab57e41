/*
 * Loads a list of banned words embedded in the assembly and hands it to a Censor, which does the
 * searching and masking. The list is read only in the constructor, so a changed list needs a new
 * instance. Without the list the service still works, but lets texts through unchanged.
 */
using System.Reflection;
using GServerSharedLibs.Interface;
using GServerSharedLibs.Logger;

namespace GServerSharedLibs.Text;

/// <summary>Masks the worst words in texts that players read from each other.</summary>
public sealed class CensorService : IService<CensorService>
{
    private const string ListName = "GServerSharedLibs.Text.CensorWords.txt";

    /// <summary>
    /// Null if the word list was not found. CensorWord then returns its input, and HasCensorWord
    /// returns false.
    /// </summary>
    private readonly Censor? _censor;

    public CensorService()
    {
        using Stream? list = Assembly.GetExecutingAssembly().GetManifestResourceStream(ListName);
        if (list is null)
        {
            IService<LogService>.Instance.Error("Failed to initial censor service");
            return;
        }

        // Splitting at "\r\n" before "\n" keeps a carriage return from sticking to a word, which
        // would then hardly match: "ab\r\ncd\n" gives "ab" and "cd". Empty lines must go, because
        // Replace in Censor.Filter throws on an empty word. Lines are not trimmed, so a space
        // counts as part of its word.
        using var reader = new StreamReader(list);
        _censor = new Censor(reader.ReadToEnd().Split(["\r\n", "\n"], StringSplitOptions.RemoveEmptyEntries));
    }

    /// <summary>The text with asterisks for each banned word.</summary>
    public string CensorWord(string? text) => text is null ? "" : _censor?.Filter(text) ?? text;

    public bool HasCensorWord(string? text) => text is not null && _censor?.ContainsAny(text) == true;
}
