namespace Vantrel.Core;

/// <summary>
/// Cancellation scope for one use of a pooled component, or for one task of any object. Loads and waits take its token, so that they do not
/// continue after its end.
/// </summary>
public sealed class Lifetime
{
    private CancellationTokenSource? _source;

    /// <summary>The token of the current use. If there is none, a token that is cancelled already.</summary>
    public CancellationToken Token => _source?.Token ?? new CancellationToken(canceled: true);

    /// <summary>Ends the current use, and begins another.</summary>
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
