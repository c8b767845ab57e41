namespace Vantrel.Core;

/// <summary>
/// Cancellation scope for one use of a pooled component, or one of its tasks. Loads and waits take its token, so that they never continue
/// when the component is in use elsewhere.
/// </summary>
public sealed class Lifetime
{
    private CancellationTokenSource? _source;

    /// <summary>The token of the current use. While the component is not in use, a token that is cancelled already.</summary>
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
