namespace Vantrel.Core;

/// <summary>What tells the guns of a vehicle apart, in the way that the player has chosen.</summary>
internal static class GunCaption
{
    public static string Of(TankFire gun) => CommonDataManager.Instance.GetMiscSetting().reloadInfoType switch
    {
        EReloadInfoOption.Caliber => ShellTexts.WithUnit(gun.GetCaliber(), "mm"),
        EReloadInfoOption.BulletName => gun.currentBullet?.GetBulletName() ?? "",
        _ => ""
    };
}
