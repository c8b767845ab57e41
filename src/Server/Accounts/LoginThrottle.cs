using Microsoft.AspNetCore.Identity;
using Microsoft.Extensions.Options;

namespace Vantrel.Server;

/// <summary>
/// Login throttling against brute force. Counts attempts by e-mail and sender, so that guessers lock out themselves and not the player. Also
/// remembers, in memory only, from where players have signed in before.
/// </summary>
public sealed class LoginThrottle(IOptions<IdentityOptions> options, TimeProvider time)
{
    private const int MaxRemembered = 100_000;

    private readonly Dictionary<(string Email, ulong Sender), AttemptRecord> _guessers = [];

    /// <summary>
    /// Counts an attempt before the password is checked. The last free attempt locks the sender out for a while, unless it succeeds.
    /// </summary>
    /// <returns>Whether the sender may try.</returns>
    public bool TryBeginAttempt(string email, ulong sender)
    {
        LockoutOptions lockout = options.Value.Lockout;
        TimeSpan now = time.MonotonicNow();
        lock (_guessers)
        {
            if (_guessers.Count >= MaxRemembered)
                Forget((_, guesser) => !guesser.IsKnown && guesser.ClosedUntil <= now);

            AttemptRecord guesser = _guessers.GetValueOrDefault((email, sender));
            if (guesser.ClosedUntil > now)
                return false;
            _guessers[(email, sender)] = guesser.Tries + 1 < lockout.MaxFailedAccessAttempts
                ? guesser with { Tries = guesser.Tries + 1 }
                : guesser with { Tries = 0, ClosedUntil = now + lockout.DefaultLockoutTimeSpan };
            return true;
        }
    }

    public bool IsKnown(string email, ulong sender)
    {
        lock (_guessers)
            return _guessers.GetValueOrDefault((email, sender)).IsKnown;
    }

    /// <summary>Called when the password was right: resets the count, and remembers the sender.</summary>
    public void RecordSuccess(string email, ulong sender)
    {
        lock (_guessers)
            _guessers[(email, sender)] = new AttemptRecord { IsKnown = true };
    }

    /// <summary>Forgets all attempts and known senders. For a new account, and after a password reset.</summary>
    public void Forget(string email)
    {
        lock (_guessers)
            Forget((other, _) => other == email);
    }

    private void Forget(Func<string, AttemptRecord, bool> isOver)
    {
        foreach (((string Email, ulong) key, AttemptRecord guesser) in _guessers)
        {
            if (isOver(key.Email, guesser))
                _guessers.Remove(key);
        }
    }

    private readonly record struct AttemptRecord(int Tries, TimeSpan ClosedUntil, bool IsKnown);
}
