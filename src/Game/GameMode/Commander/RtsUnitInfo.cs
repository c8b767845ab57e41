namespace Vantrel.Core.GameMode;

/// <summary>Stages of the battle: both sides are placed, then they fight. The battle never returns to the first stage.</summary>
public enum ERtsStage { Deployment = 0, Battle = 1 }

public enum ERtsCameraMode { Free = 0, Strategic = 1 }

public enum ERtsUnitCommand { AttackMove = 0, Defend = 1, Hold = 2, Follow = 3, Move = 4 }

/// <summary>An order that waits for the player to pick a place.</summary>
public delegate void RtsWorldPositionDelegate(Vector3 position);

/// <summary>Record of one commander's unit, from its placement to the end of the battle.</summary>
public class RtsUnitInfo : IRtsMinimapUnit
{
    /// <summary>The bot to which the unit belongs; null once the unit has been removed.</summary>
    public AbstractBattlePlayer? Player { get; set; }
    public VehicleInfo VehicleInfo { get; set; } = null!;
    public TeamManager.Team OwnerTeam { get; set; }

    /// <summary>Position and rotation at which the unit was placed.</summary>
    public Vector3 Position { get; set; }
    public Vector3 EulerAngles { get; set; }

    /// <summary>
    /// True while the unit has an order to go to <see cref="OrderDestination"/>, which follows <see cref="OrderTarget"/> if that is set.
    /// </summary>
    public bool HasMoveOrder { get; set; }
    public Vector3 OrderDestination { get; set; }
    public RtsUnitInfo? OrderTarget { get; set; }

    public int VeterancyExperience { get; private set; }
    public ERtsVeterancyRank VeterancyRank { get; private set; }

    public event Action<RtsUnitInfo>? VeterancyRankChanged;

    public TeamManager.Team Team => OwnerTeam;
    public bool IsAlive => Player is { IsAlive: true };
    public Vector3 WorldPosition => GetPosition();
    public bool IsAircraft => VehicleInfo.type == VehicleInfo.Type.Aviation;

    /// <summary>The unit's vehicle; null unless it is assembled and alive.</summary>
    public BaseInitSystem? LivingVehicle => IsAlive ? Player!.Vehicle : null;

    /// <summary>Whether the vehicle is still being assembled.</summary>
    public bool IsLoading => Player?.Vehicle is { IsBeingAssembled: true };

    /// <summary>Whether the unit is alive or still being assembled.</summary>
    public bool IsPresent => IsAlive || IsLoading;

    /// <summary>The unit's current position; while it is not alive, the one where it was placed.</summary>
    public Vector3 GetPosition() => LivingVehicle?.GetPosition() ?? Position;

    /// <summary>Sets the unit's experience and rank. Returns true if the rank has changed.</summary>
    public bool SetVeterancy(int experience, ERtsVeterancyRank rank)
    {
        VeterancyExperience = experience;
        if (rank == VeterancyRank)
            return false;

        VeterancyRank = rank;
        VeterancyRankChanged?.Invoke(this);
        return true;
    }
}

public sealed class CommanderPreviewInfo : RtsUnitInfo;
