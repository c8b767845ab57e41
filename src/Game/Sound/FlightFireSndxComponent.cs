namespace Vantrel.Core;

public struct FlightFireSndxComponentConfig
{
    public BulletSndxSound? sndxSound;
    public FlightInitSystem? flight;
    public SceneObject[]? firePoints;
    public int fireIndex;
}

/// <summary>The shots of a group of an aircraft's weapons. They fly along with it: it outruns a sound that stays where it was made.</summary>
public sealed class FlightFireSndxComponent : BaseFireSystemSndxComponent<FlightFireSndxComponentConfig>
{
    protected override bool FollowsMuzzle => true;

    protected override BulletSndxSound? GetBulletSound() => Config.sndxSound;
    protected override Transform GetFFPoint() => Config.firePoints?.ElementAtOrDefault(Config.fireIndex)?.Transform ?? transform!;
    protected override bool IsZoomState() => Config.flight!.flightComponents.flightCamera?.isZoom.Get() ?? false;
    protected override bool IsBot() => !Config.flight!.IsLocalPlayer();
}
