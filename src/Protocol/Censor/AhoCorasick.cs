namespace GServerSharedLibs.Text;

internal sealed class TrieNode
{
    public readonly Dictionary<char, TrieNode> Children = [];

    /// <summary>The words that end at this node, the longest first.</summary>
    public readonly List<string> Results = [];

    /// <summary>Failure link, which is followed if no child fits: the longest suffix of the text so far that also begins a word. Null for the root.</summary>
    public TrieNode? Fail;
}

/// <summary>Aho-Corasick automaton: finds many words in one pass over a text, however many they are.</summary>
public sealed class AhoCorasick
{
    private readonly TrieNode _root = new();

    public void Build(IEnumerable<string> words)
    {
        foreach (string word in words)
        {
            TrieNode node = _root;
            foreach (char letter in word)
            {
                if (!node.Children.TryGetValue(letter, out TrieNode? next))
                    node.Children.Add(letter, next = new TrieNode());
                node = next;
            }

            node.Results.Add(word);
        }

        var open = new Queue<TrieNode>();
        foreach (TrieNode child in _root.Children.Values)
        {
            child.Fail = _root;
            open.Enqueue(child);
        }

        while (open.TryDequeue(out TrieNode? node))
        {
            foreach ((char letter, TrieNode child) in node.Children)
            {
                TrieNode? fail = node.Fail;
                while (fail is not null && !fail.Children.ContainsKey(letter))
                    fail = fail.Fail;
                child.Fail = fail is null ? _root : fail.Children[letter];
                child.Results.AddRange(child.Fail.Results);
                open.Enqueue(child);
            }
        }
    }

    /// <summary>All occurrences of all words, in the order of their ends.</summary>
    public List<string> Search(string text)
    {
        var found = new List<string>();
        TrieNode node = _root;
        foreach (char letter in text)
            found.AddRange((node = Step(node, letter)).Results);
        return found;
    }

    public bool ContainsAny(string text)
    {
        TrieNode node = _root;
        foreach (char letter in text)
        {
            node = Step(node, letter);
            if (node.Results.Count > 0)
                return true;
        }

        return false;
    }

    private TrieNode Step(TrieNode from, char letter)
    {
        for (TrieNode? node = from; node is not null; node = node.Fail)
        {
            if (node.Children.TryGetValue(letter, out TrieNode? next))
                return next;
        }

        return _root;
    }
}
