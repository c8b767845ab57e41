namespace Vantrel.Core;

/// <summary>The vehicle whose gun sight the player looks through.</summary>
public interface ISightOverlaySource
{
    Camera? OutputCamera { get; }
    VehicleCameraPlugin? CameraController { get; }
    TankFire? MainFire { get; }
    IReadOnlyList<TankFire> TankFires { get; }

    /// <summary>Raised with the old and the new index of the main gun.</summary>
    event Action<int, int>? MainFireChanged;
    VehicleFireCrossEffect? FireCrossEffect { get; }

    /// <summary>Controller with the range that the player has set.</summary>
    GunElevationController? Elevation { get; }
}
