namespace Vantrel.Core;

/// <summary>Tells what a shot does, line by line, to whoever wants to know. Ask <see cref="IsOn"/> first: a line costs memory.</summary>
internal static class ShotLog
{
    public const string Kernel = "DoKernelDamage", Shatter = "DoShatterDamage", Fragments = "DoExplosionFragDamage", Pressure = "OverPressure";

    public static bool IsOn => BulletManager.IsBulletLogOn;

    /// <summary>Stage and line are keys of texts. A plate or module among the figures is called as players call it.</summary>
    public static void Write(HitContext hit, string stage, string line, params object[] figures) =>
        BulletManager.OnBulletLog(
            hit.BulletUid, LocalizationManager.Get(stage), LocalizationManager.Format(line, Array.ConvertAll(figures, static figure => figure is BaseArmorMono piece ? PieceNames.Of(piece) : figure)));

    /// <summary>The first line of a hit: what was struck, and by whom.</summary>
    public static void Begin(HitContext hit, string stage, string line)
    {
        if (IsOn && hit.FireOwner?.baseInitSystem is { } shooter)
            Write(hit, stage, line, hit is DirectHitContext direct ? direct.hitBaseArmor : $"{hit.HitPoint:F1}", shooter.VehicleInfo?.GetDisplayName() ?? "");
    }
}
