using System.Collections.Concurrent;

namespace Vantrel.Server;

/// <summary>
/// Sign-ins that somebody else allows: the game shows a picture, and a browser where the player is signed in says yes. The picture's code
/// only serves for that; what collects the tokens is the other one, which the game keeps to itself.
/// </summary>
public sealed class QrLogins(SubnetQuotas quotas, TimeProvider time)
{
    public static readonly TimeSpan Lifetime = TimeSpan.FromMinutes(3);

    private const int MaxPending = 10_000;

    private readonly ConcurrentDictionary<string, QrLogin> _byToken = new();
    private readonly ConcurrentDictionary<string, QrLogin> _byCode = new();

    /// <summary>Null if too many wait.</summary>
    public QrLogin? Create()
    {
        quotas.Consume(QuotaKind.Logins);

        // Those that nobody asked for again are kept for a while, so that a late question hears "expired".
        foreach (QrLogin old in _byToken.Values.Where(login => login.End + Lifetime <= time.MonotonicNow()))
            Remove(old);
        if (_byToken.Count >= MaxPending)
            return null;

        var login = new QrLogin(Tickets.NewRandomId(), Tickets.NewRandomId(), time.MonotonicNow() + Lifetime);
        _byToken[login.Token] = login;
        _byCode[login.Code] = login;
        return login;
    }

    public QrLogin? Find(string token) => _byToken.GetValueOrDefault(token) is { } login && login.End + Lifetime > time.MonotonicNow() ? login : null;

    public string StatusOf(QrLogin login) => login.Status is QrStatus.Pending or QrStatus.Scanned && login.End <= time.MonotonicNow() ? "expired" : login.Status.ToString().ToLowerInvariant();

    /// <summary>Whoever looks at the picture's address. False if there is nothing to allow any more.</summary>
    public bool Scan(string code, Account account)
    {
        if (_byCode.GetValueOrDefault(code) is not { } login || login.End <= time.MonotonicNow())
            return false;

        lock (login)
        {
            if (login.Status == QrStatus.Pending)
                (login.Status, login.Account) = (QrStatus.Scanned, account);
            return login.Status == QrStatus.Scanned && login.Account!.Id == account.Id;
        }
    }

    /// <summary>Only who has scanned it may answer, and once.</summary>
    public bool Confirm(string code, Account account, bool accept)
    {
        if (!Scan(code, account))
            return false;

        QrLogin login = _byCode[code];
        lock (login)
        {
            if (login.Status != QrStatus.Scanned)
                return false;
            login.Status = accept ? QrStatus.Confirmed : QrStatus.Rejected;
            return true;
        }
    }

    /// <summary>Ends it. False if somebody was quicker, who then has the tokens.</summary>
    public bool Collect(QrLogin login) => Remove(login);

    private bool Remove(QrLogin login)
    {
        _byCode.TryRemove(login.Code, out _);
        return _byToken.TryRemove(login.Token, out _);
    }
}

public enum QrStatus { Pending, Scanned, Confirmed, Rejected }

/// <param name="Token">For the game, to ask how far it is.</param>
/// <param name="Code">For the picture.</param>
public sealed record QrLogin(string Token, string Code, TimeSpan End)
{
    public QrStatus Status { get; set; }

    /// <summary>Who has scanned it.</summary>
    public Account? Account { get; set; }
}
