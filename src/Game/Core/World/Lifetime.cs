namespace Vantrel.Core;

/// <summary>
/// One life of a pooled component, or one of its tasks. Loads and waits take its token, so that they never go on in a later
/// life, when the component belongs to somebody else.
/// </summary>
public sealed class Lifetime
{
    private CancellationTokenSource? _source;

    /// <summary>Cancelled while no life runs.</summary>
    public CancellationToken Token => _source?.Token ?? new CancellationToken(canceled: true);

    /// <summary>Ends the life that runs, and begins another.</summary>
    public CancellationToken Begin()
    {
        End();
        return (_source = new CancellationTokenSource()).Token;
    }

    public void End()
    {
        using CancellationTokenSource? ended = _source;
        _source = null;
        ended?.Cancel();
    }
}
