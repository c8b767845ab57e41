namespace Vantrel.Core;

/// <summary>A record that says which aircraft a pawn is the body of.</summary>
public interface IFlightPawnConfig
{
    FlightInitSystem? FlightInitSystem { get; }
}

/// <summary>The body of an aircraft, in battle or on show.</summary>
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

/// <summary>The body of an aircraft on show. Nothing can harm it.</summary>
public sealed class FlightGarageState : BaseFlightPawn<GarageFlightPawnConfig>
{
    public override bool ApplyHitBoxDamage(IBaseFireSystem? fireOwner, long bulletUID, int damage) => false;

    public override void OnDeadActionCalled(EDeadActionType deadActionType) { }
}
