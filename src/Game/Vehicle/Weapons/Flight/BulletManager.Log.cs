namespace Vantrel.Core;

/// <summary>Receives the log of a shot, stage by stage.</summary>
public delegate void BulletLogHandler(long bulletUid, string stage, string log);

// The log of shots, for tuning armour and shells.
public sealed partial class BulletManager
{
    private static BulletLogHandler? _logHandler;
    private static BulletLogHandler? _inConsoleLogHandler;

    /// <summary>Whether the log has a listener. Check this before formatting a line: in battle there is usually none.</summary>
    public static bool IsBulletLogOn => _logHandler is not null;

    /// <param name="logHandler">Receives the main stages of each shot.</param>
    /// <param name="inConsoleLogHandler">Receives the details that are too many for a panel.</param>
    public static void RegisterBulletLogHandler(BulletLogHandler? logHandler, BulletLogHandler? inConsoleLogHandler) =>
        (_logHandler, _inConsoleLogHandler) = (logHandler, inConsoleLogHandler);

    public static void UnregisterBulletLogHandler() => RegisterBulletLogHandler(null, null);

    public static void OnBulletLog(long bulletUid, string stage, string log) => _logHandler?.Invoke(bulletUid, stage, log);

    public static void OnBulletInConsole(long bulletUid, string stage, string log) => _inConsoleLogHandler?.Invoke(bulletUid, stage, log);
}
