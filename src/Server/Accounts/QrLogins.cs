using System.Collections.Concurrent;

namespace Vantrel.Server;

/// <summary>
/// Sign-in by QR code (device authorization grant, RFC 8628): the game shows a code, and the player confirms it in a browser where they are
/// signed in. The code in the picture only serves for that. The game collects the tokens with another one, which it keeps secret.
/// </summary>
public sealed class QrLogins(SubnetQuotas quotas, TimeProvider time)
{
    public static readonly TimeSpan Lifetime = TimeSpan.FromMinutes(3);

    private const int MaxPending = 10_000;

    private readonly ConcurrentDictionary<string, QrLogin> _byToken = new();
    private readonly ConcurrentDictionary<string, QrLogin> _byCode = new();

    /// <summary>Begins a sign-in. Null if there are too many.</summary>
    public QrLogin? Create()
    {
        quotas.Consume(QuotaKind.Logins);

        // Expired logins are kept for a while, so that a late request for the status gets "expired".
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

    public string StatusOf(QrLogin login) => login.Status is QrStatus.Pending or QrStatus.Scanned && login.End <= time.MonotonicNow()
        ? "expired"
        : login.Status.ToString().ToLowerInvariant();

    /// <summary>Binds the code to the given account. False if the code is unknown, expired or answered, or belongs to another account.</summary>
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

    /// <summary>
    /// Accepts or rejects the sign-in. Once an account has scanned the code, no other one may answer. Only the first answer counts.
    /// </summary>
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

    /// <summary>Removes the login. False if it was removed already.</summary>
    public bool Collect(QrLogin login) => Remove(login);

    private bool Remove(QrLogin login)
    {
        _byCode.TryRemove(login.Code, out _);
        return _byToken.TryRemove(login.Token, out _);
    }
}

public enum QrStatus { Pending, Scanned, Confirmed, Rejected }

/// <param name="Token">For the game, to request the status.</param>
/// <param name="Code">For the QR code.</param>
public sealed record QrLogin(string Token, string Code, TimeSpan End)
{
    public QrStatus Status { get; set; }

    /// <summary>The account that has scanned the code.</summary>
    public Account? Account { get; set; }
}
