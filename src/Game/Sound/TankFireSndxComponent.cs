namespace Vantrel.Core;

public struct TankFireSndxComponentConfig
{
    public TankFire? tankFire;
}

/// <summary>The shots of a gun.</summary>
public sealed class TankFireSndxComponent : BaseFireSystemSndxComponent<TankFireSndxComponentConfig>
{
    private TankFire Gun => Config.tankFire!;

    protected override BulletSndxSound? GetBulletSound() => Gun.tankFireParam?.sndxBulletSound;
    protected override Transform GetFFPoint() => Gun.GetFFPoint() ?? transform!;
    protected override bool IsZoomState() => Gun.vehicleInitSystem?.vehicleComponents.playerCamera?.inZoomState ?? false;
    protected override bool IsBot() => Gun.vehicleInitSystem?.IsLocalPlayer() != true;
}
