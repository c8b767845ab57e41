namespace GServerSharedLibs.Text;

/// <summary>Masks banned words, even inside longer words. Only the exact spelling counts.</summary>
public sealed class Censor
{
    private readonly AhoCorasick _ahoCorasick = new();

    public Censor(IEnumerable<string> words) => _ahoCorasick.Build(words);

    /// <summary>Replaces each letter of a banned word by an asterisk. If two banned words overlap, only the first one found is masked.</summary>
    public string Filter(string text)
    {
        foreach (string word in _ahoCorasick.Search(text).Distinct())
            text = text.Replace(word, new string('*', word.Length), StringComparison.Ordinal);
        return text;
    }

    public bool ContainsAny(string text) => _ahoCorasick.ContainsAny(text);
}
