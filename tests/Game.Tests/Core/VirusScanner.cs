/*
 * Makes file accesses fail for a short time through the static hook RetryingFile.BeforeAccess, so
 * that tests can exercise the retries. The constructor installs the hook and Dispose clears it, so
 * two instances must not overlap.
 */
using System.Collections.Concurrent;

namespace Vantrel.Tests;

/// <summary>Imitates a virus scanner that holds files for up to 50 ms.</summary>
internal sealed class VirusScanner : IDisposable
{
    /// <summary>
    /// Passed on as the HResult of the exception; the code depends on the platform.
    /// </summary>
    private static readonly int Busy = OperatingSystem.IsWindows() ? 32 : 11;

    private readonly ConcurrentDictionary<string, long> _heldUntil = [];
    private int _refusals;

    public VirusScanner() => RetryingFile.BeforeAccess = Refuse;

    public int Refusals => _refusals;

    public void Dispose() => RetryingFile.BeforeAccess = null;

    private void Refuse(string path)
    {
        long now = Environment.TickCount64;
        // The first access to a path starts its hold and is refused, as the end lies 1 to 50 ms
        // ahead: a path of 120 characters is held for 21 ms. The entry is removed once the time is
        // over, so a later access starts a new hold.
        if (now >= _heldUntil.GetOrAdd(path, now + 1 + path.Length % 50))
        {
            _heldUntil.TryRemove(path, out _);
            return;
        }

        Interlocked.Increment(ref _refusals);
        throw new IOException($"Somebody holds {path}.", Busy);
    }
}
