/*
 * Lets ground vehicles and aircraft each choose their own tracker type, which is added to the
 * unit's entity as a component and receives the manager and the unit through its configuration.
 */
using Vantrel.Core.Replay;

namespace Vantrel.Core;

public sealed partial class VehicleInitSystem : IReplayTrackableVehicle
{
    public IReplayVehicleTracker CreateReplayTracker(ReplayRecordManager manager) =>
        Entity!.Add<ReplayTankTracker, ReplayTankTrackerConfig>(new ReplayTankTrackerConfig { Manager = manager, Vehicle = this });
}

public sealed partial class FlightInitSystem : IReplayTrackableVehicle
{
    public IReplayVehicleTracker CreateReplayTracker(ReplayRecordManager manager) =>
        Entity!.Add<ReplayFlightTracker, ReplayFlightTrackerConfig>(new ReplayFlightTrackerConfig { Manager = manager, Vehicle = this });
}
