using YamlDotNet.Core;
using YamlDotNet.Core.Events;

namespace Vantrel.Engine;

/// <summary>Ends with an error before a text that nests without end exhausts the stack.</summary>
internal sealed class BoundedParser(IParser inner) : IParser
{
    private const int Deepest = 100;

    private int _depth;

    public ParsingEvent? Current => inner.Current;

    public bool MoveNext()
    {
        if (!inner.MoveNext())
            return false;

        _depth += Current!.NestingIncrease;
        return _depth <= Deepest ? true : throw new YamlException(Current.Start, Current.End, $"It is nested more than {Deepest} deep.");
    }
}
