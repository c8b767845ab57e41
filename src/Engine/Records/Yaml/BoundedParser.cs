using YamlDotNet.Core;
using YamlDotNet.Core.Events;

namespace Vantrel.Engine;

/// <summary>
/// Guards against deep nesting and "billion laughs": throws before a text exhausts the stack or the memory. An alias counts as much as what
/// it stands for. The record holds that only once, but code that copies the record or iterates over it meets it each time.
/// </summary>
internal sealed class BoundedParser(IParser inner) : IParser
{
    private const int MaxDepth = 100;

    /// <summary>
    /// Limit in characters: about as much as a design that can be shared. Each node counts extra, since two characters can stand for a
    /// record.
    /// </summary>
    private const long MaxLength = 64 << 20, LettersPerNode = 64;

    private readonly Dictionary<AnchorName, long> _lengths = [];

    /// <summary>The nodes that are open, and the length at which they began.</summary>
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
