using Vantrel.Core.Interface;

namespace Vantrel.Core;

public enum ECameraZoomType { Sight = 0, Binocular = 1 }

/// <summary>What cameras, displays and bots ask the pawn of a ground vehicle.</summary>
public interface IVehiclePawn
{
    VehicleInitSystem? vehicleSystem { get; }
    VehicleConsumeItem SmokeConsumeItem { get; }
    VehicleConsumeItem FireExtinguisherItem { get; }

    /// <summary>In metres.</summary>
    int GetViewRange();
    (float min, float max) GetZoomRatio(ECameraZoomType zoomType);
    bool HasThermalVision(ECameraZoomType zoomType);
    void CreateSmoke();
    bool CanUserControlGun();
}

/// <summary>What a controller of a ground vehicle brings along.</summary>
public interface IVehiclePawnBehavior : IPawnBehavior, IDamageablePawnBehavior, ISupplyable
{
    BattleVehiclePawn? VehiclePawn { get; set; }
    bool CanUserControlGun();
    bool IsAutoSubstituteCrew();
    bool IsKeepWreckage();
}
