using YamlDotNet.Core;
using YamlDotNet.Core.Events;

namespace Vantrel.Engine;

/// <summary>
/// Ends with an error before a text exhausts the stack or the memory. What a reference stands for counts each time: the record holds it once,
/// but all who go through or copy that record meet it as often.
/// </summary>
internal sealed class BoundedParser(IParser inner) : IParser
{
    private const int MaxDepth = 100;

    /// <summary>In letters, about as much as a design that can be shared. Two letters can stand for a record.</summary>
    private const long MaxLength = 64 << 20, LettersPerNode = 64;

    private readonly Dictionary<AnchorName, long> _lengths = [];

    /// <summary>The nodes around the present one, and where they began.</summary>
    private readonly Stack<(AnchorName Name, long Start)> _open = [];
    private long _length;

    public ParsingEvent? Current => inner.Current;

    public bool MoveNext()
    {
        if (!inner.MoveNext())
            return false;

        ParsingEvent current = Current!;
        AnchorName name = current is NodeEvent node ? node.Anchor : AnchorName.Empty;
        long start = _length;
        _length += LettersPerNode + current switch
        {
            Scalar scalar => scalar.Value.Length,
            AnchorAlias alias => _lengths.GetValueOrDefault(alias.Value),
            _ => 0
        };

        if (current.NestingIncrease > 0)
            _open.Push((name, start));
        else if (current.NestingIncrease < 0)
            (name, start) = _open.Pop();
        if (current.NestingIncrease <= 0 && !name.IsEmpty)
            _lengths[name] = _length - start;

        if (_open.Count > MaxDepth)
            throw new YamlException(current.Start, current.End, $"It is nested more than {MaxDepth} deep.");
        return _length <= MaxLength ? true : throw new YamlException(current.Start, current.End, "It is too long, or refers to long parts too often.");
    }
}
