namespace Vantrel.Core;

public struct FlightFireSndxComponentConfig
{
    public BulletSndxSound? sndxSound;
    public FlightInitSystem? flight;
    public SceneObject[]? firePoints;
    public int fireIndex;
}

/// <summary>Sounds of a group of an aircraft's weapons. They move with the aircraft, which would outrun a sound that stays in place.</summary>
public sealed class FlightFireSndxComponent : BaseFireSystemSndxComponent<FlightFireSndxComponentConfig>
{
    protected override bool FollowsMuzzle => true;

    protected override BulletSndxSound? GetBulletSound() => Config.sndxSound;
    protected override Transform GetFFPoint() => Config.firePoints?.ElementAtOrDefault(Config.fireIndex)?.Transform ?? transform!;
    protected override bool IsZoomState() => Config.flight!.flightComponents.flightCamera?.isZoom.Get() ?? false;
    protected override bool IsBot() => !Config.flight!.IsLocalPlayer();
}
