namespace Vantrel.Core;

/// <summary>Writes the log of a shot, line by line. Check <see cref="IsOn"/> first: each line allocates memory.</summary>
internal static class ShotLog
{
    public const string Kernel = "DoKernelDamage", Shatter = "DoShatterDamage", Fragments = "DoExplosionFragDamage", Pressure = "OverPressure";

    public static bool IsOn => BulletManager.IsBulletLogOn;

    /// <summary>Writes a line. Stage and line are text keys. Plates and modules among the figures appear under their display names.</summary>
    public static void Write(HitContext hit, string stage, string line, params object[] figures) =>
        BulletManager.OnBulletLog(
            hit.BulletUid, LocalizationManager.Get(stage), LocalizationManager.Format(line, Array.ConvertAll(figures, static figure => figure is BaseArmorMono piece ? PieceNames.Of(piece) : figure)));

    /// <summary>Writes what or where a shot has hit, and who fired.</summary>
    public static void Begin(HitContext hit, string stage, string line)
    {
        if (IsOn && hit.FireOwner?.baseInitSystem is { } shooter)
            Write(hit, stage, line, hit is DirectHitContext direct ? direct.hitBaseArmor : $"{hit.HitPoint:F1}", shooter.VehicleInfo?.GetDisplayName() ?? "");
    }
}
