namespace Vantrel.Core;

public struct TankFireSndxComponentConfig
{
    public TankFire? tankFire;
}

/// <summary>Sounds of the shots of a vehicle's gun.</summary>
public sealed class TankFireSndxComponent : BaseFireSystemSndxComponent<TankFireSndxComponentConfig>
{
    private TankFire Gun => Config.tankFire!;

    protected override BulletSndxSound? GetBulletSound() => Gun.tankFireParam?.sndxBulletSound;
    protected override Transform GetFFPoint() => Gun.GetFFPoint() ?? transform!;

    /// <summary>
    /// Whether shots sound as they do through the sight. True also in the view from above: the camera may be miles away, but the gunner
    /// still sits beside the gun.
    /// </summary>
    protected override bool IsZoomState() =>
        Gun.vehicleInitSystem?.vehicleComponents.playerCamera is { } view && (view.inZoomState || view.ActiveMode == EPlayerCameraMode.GroundGodView);

    protected override bool IsBot() => Gun.vehicleInitSystem?.IsLocalPlayer() != true;
}
