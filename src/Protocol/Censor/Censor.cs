namespace GServerSharedLibs.Text;

/// <summary>Masks words, also inside of others. Only exact matches count.</summary>
public sealed class Censor
{
    private readonly AhoCorasick _ahoCorasick = new();

    public Censor(IEnumerable<string> words) => _ahoCorasick.Build(words);

    /// <summary>Keeps the length of the text. Of words that overlap, only the first one found is masked.</summary>
    public string Filter(string text)
    {
        foreach (string word in _ahoCorasick.Search(text))
            text = text.Replace(word, new string('*', word.Length), StringComparison.Ordinal);
        return text;
    }

    public bool ContainsAny(string text) => _ahoCorasick.ContainsAny(text);
}
