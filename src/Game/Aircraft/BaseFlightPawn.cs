namespace Vantrel.Core;

/// <summary>A configuration that names the aircraft of a pawn.</summary>
public interface IFlightPawnConfig
{
    FlightInitSystem? FlightInitSystem { get; }
}

/// <summary>Base pawn of aircraft, in battle or on display.</summary>
public abstract class BaseFlightPawn<T> : BasePawn<T> where T : struct, IFlightPawnConfig
{
    public FlightInitSystem? flightSystem => Config.FlightInitSystem;
    public override BaseInitSystem? InitSystem => flightSystem;

    protected FlightComponents Parts => flightSystem!.flightComponents;

    public override bool IsShownBombPredictPoint() => Parts.fireSystems.Exists(static weapon => weapon.IsShownBombPredictPoint());
}

public struct GarageFlightPawnConfig : IFlightPawnConfig
{
    public FlightInitSystem? flightInitSystem;

    public readonly FlightInitSystem? FlightInitSystem => flightInitSystem;
}

/// <summary>The invulnerable pawn of an aircraft on display.</summary>
public sealed class FlightGarageState : BaseFlightPawn<GarageFlightPawnConfig>
{
    public override bool ApplyHitBoxDamage(IBaseFireSystem? fireOwner, long bulletUID, int damage) => false;

    public override void OnDeadActionCalled(EDeadActionType deadActionType) { }
}
