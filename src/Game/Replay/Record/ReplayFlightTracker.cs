/*
 * Records the flight of one aircraft: regular poses, shots, and changes of engine, flaps and gear.
 * SubscribeInternal hooks the weapons and the simulation, whose events are then published as they
 * happen, while SamplePose publishes the continuous values. FillKeyframePose writes the current
 * state in full, so that a keyframe does not depend on earlier events. Shots and keyframes number
 * the weapons alike, by their position in the list of fire systems.
 */
using GServerSharedLibs.Message.Recycle;
using Network.Replay;

namespace Vantrel.Core.Replay;

public struct ReplayFlightTrackerConfig
{
    public ReplayRecordManager Manager;
    public FlightInitSystem Vehicle;
}

/// <summary>Records an aircraft.</summary>
public sealed class ReplayFlightTracker : ReplayVehicleTracker<ReplayFlightTrackerConfig>
{
    /// <summary>Shorter than a physics step, so every step is recorded: at the speed of aircraft, gaps would be visible.</summary>
    private const float FlightPoseIntervalSeconds = 1 / 30f;

    /// <summary>
    /// Weapons in the order of subscription; the position in this list is the slot number written
    /// with each shot.
    /// </summary>
    private readonly List<FlightFireSystem> _subscribedFires = [];
    /// <summary>
    /// Null while unsubscribed, and also for an aircraft without a simulation, which then records
    /// shots but neither poses nor key events.
    /// </summary>
    private FlightSimulation? _sim;

    public override ReplayVehicleKind Kind => ReplayVehicleKind.ReplayVehicleKindFlight;

    protected override float PoseIntervalSeconds => FlightPoseIntervalSeconds;

    private FlightComponents Parts => Config.Vehicle.flightComponents;

    protected override void OnInit()
    {
        base.OnInit();
        SetupTracker(Config.Manager, Config.Vehicle);
    }

    protected override void SubscribeInternal()
    {
        // The list is filled in the order of Parts.fireSystems, so the slot in OnFired equals the
        // index i in FillKeyframePose. Skipping or sorting weapons in only one of the two places
        // would attach states to the wrong weapon.
        foreach (FlightFireSystem weapon in Parts.fireSystems)
        {
            Listen(weapon.OnFired, OnFired);
            _subscribedFires.Add(weapon);
        }

        _sim = Parts.flightSimulation;
        if (_sim is null)
            return;

        Listen(_sim.isEngineRunning, OnEngineChanged);
        Listen(_sim.flapType, OnFlapChanged);
        Listen(_sim.isGearDown, OnGearChanged);
    }

    /// <summary>
    /// Drops what SubscribeInternal stored. If the old entries stayed, weapons added by a later
    /// subscription would be numbered after them: with two left over, the first new one would get
    /// slot 2 instead of 0. Clearing the simulation also makes SamplePose return early.
    /// </summary>
    protected override void UnsubscribeInternal()
    {
        _subscribedFires.Clear();
        _sim = null;
    }

    protected override void SamplePose()
    {
        if (_sim is null || Parts.rigid is not { } body)
            return;

        // The message comes from a pool, so its vectors may already exist; Fill receives the
        // present one and its result is assigned back.
        ReplayFlightPose pose = RecycleMessageManager.Get<ReplayFlightPose>();
        pose.EntityId = EntityId;
        pose.Position = ReplayConvert.Fill(pose.Position, body.Position);
        pose.Rotation = ReplayConvert.Fill(pose.Rotation, body.Rotation);
        pose.Velocity = ReplayConvert.Fill(pose.Velocity, body.Velocity);
        pose.AngularVelocity = ReplayConvert.Fill(pose.AngularVelocity, body.AngularVelocity);
        (pose.Throttle, pose.Pitch, pose.Yaw, pose.Roll) = (_sim.throttle, _sim.pitch, _sim.yaw, _sim.roll);
        if (Parts.turretTarget is { } target)
            pose.AimTarget = ReplayConvert.Fill(pose.AimTarget, target.Position);
        Manager.PublishPooled(ReplayMsgType.ReplayMsgTypeFlightPose, pose);
    }

    protected override void FillKeyframePose(ReplayKeyframeVehicle keyframe)
    {
        // These three values are otherwise recorded only when they change, so the keyframe reads
        // them directly. Without a simulation they keep their defaults, while the weapons are
        // still written.
        if (_sim is not null)
            (keyframe.EngineRunning, keyframe.FlapType, keyframe.GearDown) = (_sim.isEngineRunning.Get(), (int)_sim.flapType.Get(), _sim.isGearDown.Get());
        for (int i = 0; i < Parts.fireSystems.Count; i++)
            keyframe.WeaponStates.Add(ReplayWeaponStateUtil.Capture(i, Parts.fireSystems[i]));
    }

    protected override void FillSpawnDescriptor(ReplayVehicleSpawned descriptor) => descriptor.IsSpawnOnAirport = Config.Vehicle.canSpawnOnAirPort();

    /// <summary>Records a shot. This record identifies the weapon by its index among the subscribed weapons, not by its own number.</summary>
    private void OnFired(IBaseFireSystem weapon, long index)
    {
        // IndexOf gives -1 for a weapon that was not subscribed, and the indexer on the next line
        // would then throw; OnFired must therefore only be attached to weapons in the list.
        int slot = _subscribedFires.IndexOf((FlightFireSystem)weapon);
        PublishFired(slot, ReplayWeaponStateUtil.Capture(slot, _subscribedFires[slot]));
    }

    /// <summary>
    /// Engine and gear have separate events for on and off, so the new value alone selects the
    /// event and the old one is ignored.
    /// </summary>
    private void OnEngineChanged(bool before, bool isRunning) => PublishKeyEvent(isRunning ? FlightSimulation.KeyEvent.Engine_On : FlightSimulation.KeyEvent.Engine_Off);
    private void OnGearChanged(bool before, bool isDown) => PublishKeyEvent(isDown ? FlightSimulation.KeyEvent.Gear_On : FlightSimulation.KeyEvent.Gear_Off);

    /// <summary>Records a change of the flaps as a key event: the first key events have the numbers of the flap settings.</summary>
    private void OnFlapChanged(FlapType before, FlapType now) => PublishKeyEvent((FlightSimulation.KeyEvent)now);

    private void PublishKeyEvent(FlightSimulation.KeyEvent keyEvent) =>
        Manager.Publish(ReplayMsgType.ReplayMsgTypePlaneKeyEvent, new ReplayPlaneKeyEvent { EntityId = EntityId, KeyEvent = (int)keyEvent });
}
