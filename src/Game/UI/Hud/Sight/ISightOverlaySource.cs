namespace Vantrel.Core;

/// <summary>The vehicle that a gun sight belongs to.</summary>
public interface ISightOverlaySource
{
    Camera? OutputCamera { get; }
    VehicleCameraPlugin? CameraController { get; }
    TankFire? MainFire { get; }
    IReadOnlyList<TankFire> TankFires { get; }

    /// <summary>Raised with the old and the new index of the main gun.</summary>
    event Action<int, int>? MainFireChanged;
    VehicleFireCrossEffect? FireCrossEffect { get; }

    /// <summary>Controller that raises the gun for the range.</summary>
    GunElevationController? Elevation { get; }
}
