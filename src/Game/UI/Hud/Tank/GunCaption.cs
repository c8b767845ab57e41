namespace Vantrel.Core;

/// <summary>Label that tells a vehicle's guns apart: calibre, shell or nothing, as the player has chosen.</summary>
internal static class GunCaption
{
    public static string Of(TankFire gun) => CommonDataManager.Instance.GetMiscSetting().reloadInfoType switch
    {
        EReloadInfoOption.Caliber => ShellTexts.WithUnit(gun.GetCaliber(), "mm"),
        EReloadInfoOption.BulletName => gun.currentBullet?.GetBulletName() ?? "",
        _ => ""
    };
}
