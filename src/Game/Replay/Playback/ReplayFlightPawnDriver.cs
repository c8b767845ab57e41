using System.Diagnostics.CodeAnalysis;
using Frontend.Runtime.Impl.GameImpl.Extension;
using Network.Replay;

namespace Vantrel.Core.Replay;

/// <summary>Drives a recorded aircraft, in the role of the unit's bot.</summary>
public sealed class ReplayFlightPawnDriver : FlightBotLogic, IReplayPawnDriver, IReplayFlightPawnDriver
{
    private ReplayPlaybackStream _stream = null!;
    private FlightInitSystem? _flight;
    private int _entityId;

    public void Configure(ReplayPlaybackStream stream, int entityId) => (_stream, _entityId) = (stream, entityId);

    public BaseInitSystem? Vehicle => _flight;

    private FlightComponents Parts => _flight!.flightComponents;

    [MemberNotNullWhen(true, nameof(_flight))]
    private bool IsReady => _flight.Exists() && !_flight.IsDestroyed;

    public override void Initialize(FlightBotThinkData data)
    {
        base.Initialize(data);
        _flight = data.flightInitSystem;
        data.flightPawn.IsRemoteControlled.Set(true);
        ReplayInterpolation.MakeKinematic(Parts.rigid!);

        // Disable the flight model, since the records move the aircraft. Its switches still work.
        data.flightSimulation.SetEnabled(false);
        data.flightSimulation.SetEngineState(Engine.eEngineState.Running);
        foreach (FlightFireSystem weapon in Parts.fireSystems)
            weapon.isFakeFire = weapon.isReplay = true;
    }

    public void Tick(double playbackMs)
    {
        if (!IsReady || !_stream.TrySampleFlight(_entityId, playbackMs, out ReplayFlightPose from, out ReplayFlightPose to, out float progress))
            return;

        float fraction = Math.Clamp(progress, 0, 1);
        ReplayInterpolation.SetState(Parts.rigid!, ReplayInterpolation.Lerp(from.Position!, to.Position!, fraction), ReplayInterpolation.Slerp(from.Rotation!, to.Rotation!, fraction),
            ReplayInterpolation.Lerp(from.Velocity!, to.Velocity!, fraction), ReplayInterpolation.Lerp(from.AngularVelocity!, to.AngularVelocity!, fraction));
        if (Parts.flightSimulation is { } controls)
        {
            controls.throttle = float.Lerp(from.Throttle, to.Throttle, fraction);
            controls.yaw = float.Lerp(from.Yaw, to.Yaw, fraction);
            controls.pitch = float.Lerp(from.Pitch, to.Pitch, fraction);
            controls.roll = float.Lerp(from.Roll, to.Roll, fraction);
            controls.UpdatePlaybackPresentation();
        }

        Parts.turretTarget?.Position = ReplayInterpolation.Lerp(from.AimTarget!, to.AimTarget!, fraction);
    }

    public void Teleport(ReplayKeyframeVehicle state)
    {
        if (IsReady)
            ReplayInterpolation.SetState(Parts.rigid, state);
    }

    public bool PlaceWreck(uint diedMs, double playbackMs)
    {
        if (!IsReady || !_stream.TrySampleFlight(_entityId, diedMs, out ReplayFlightPose last, out _, out _))
            return true;

        const float step = 0.25f, clearance = 5;
        Vector3 start = last.Position.ToPoint(), velocity = last.Velocity.ToPoint(), position = start, falling = velocity;
        Quaternion rotation = BattleExtension.ToQuelt(last.Rotation!);
        for (float left = (float)(playbackMs - diedMs) / 1000; left > 0; left -= step)
        {
            float time = MathF.Min(step, left);
            Vector3 offset = (falling + Physics.Gravity * (time / 2)) * time;
            if (Physics.Raycast(position, VectorMath.NormalizeOrZero(offset), out RayHit ground, offset.Length(), SceneLayers.EnvironmentMasks))
            {
                // An aircraft that died standing or slow on the ground stays there. All others crash, and are removed shortly after the impact.
                bool strikes = velocity.Length() * Conversions.KmhPerMetreASecond > BattleFlightPawn.MinCrashSpeedKmh || Vector3.Distance(start, ground.Point) > clearance;
                if (strikes && left > BattleFlightPawn.ImpactSeconds)
                    return false;

                (position, falling) = strikes ? (position + VectorMath.NormalizeOrZero(offset) * (ground.Distance - clearance), falling) : (start, velocity);
                ReplayInterpolation.SetState(Parts.rigid!, position, rotation, falling, Vector3.Zero);
                return true;
            }

            (position, falling) = (position + offset, falling + Physics.Gravity * time);
        }

        // A fighter falls nose first, since its tail turns it into the airflow.
        if (_flight.flightTextData!.causalData.isFighter)
            rotation = Turn.FromTo(velocity, falling) * rotation;
        ReplayInterpolation.SetState(Parts.rigid!, position, rotation, falling, Vector3.Zero);
        return true;
    }

    public void OnFire(ReplayFireEvent shot)
    {
        if (WeaponAt(shot.FireId) is not { } weapon)
            return;

        weapon.PlayFirePresentation();
        if (shot.WeaponState is { } state)
            ReplayWeaponStateUtil.Apply(state, weapon);
    }

    public void ApplyWeaponState(ReplayWeaponState state)
    {
        if (WeaponAt(state.FireId) is { } weapon)
            ReplayWeaponStateUtil.Apply(state, weapon);
    }

    public bool TryGetFireSystem(int fireIndex, [NotNullWhen(true)] out IBaseFireSystem? weapon)
    {
        weapon = IsReady ? Parts.fireSystems.Find(one => one.GetIndex() == fireIndex) ?? WeaponAt(fireIndex) : null;
        return weapon is not null;
    }

    public void OnBulletSpawned(ReplayBulletSpawned launch)
    {
        if (WeaponAt(launch.FireId) is { } weapon && Plausible.IsPose(launch.Position, launch.Rotation))
        {
            weapon.CreateBullet(launch.BulletUid, BattleExtension.ToQuelt(launch.Position!), BattleExtension.ToQuelt(launch.Rotation!),
                launch.DispersionDir.ToPoint(), launch.IsGravity, isFakeBullet: true);
        }
    }

    public void OnDealtDamage(ReplayDamageEvent hit) => WeaponAt(0)?.OnDamaged.Invoke(hit.Damage, hit.HitPoint.ToPoint());

    public void OnPlaneKey(int keyEvent)
    {
        if (IsReady)
            Parts.flightSimulation?.ApplyEvent((FlightSimulation.KeyEvent)keyEvent);
    }

    public void OnFlightState(bool engineRunning, int flapType, bool gearDown)
    {
        OnPlaneKey((int)(engineRunning ? FlightSimulation.KeyEvent.Engine_On : FlightSimulation.KeyEvent.Engine_Off));
        OnPlaneKey((int)(gearDown ? FlightSimulation.KeyEvent.Gear_On : FlightSimulation.KeyEvent.Gear_Off));
        OnPlaneKey(flapType is > 0 and <= (int)FlapType.TakeOff ? flapType : (int)FlightSimulation.KeyEvent.FlapNone);
    }

    public void Kill(EDeadActionType death)
    {
        if (_flight is not { basePawn: { } pawn })
            return;

        // The wreck falls with the speed that the aircraft had.
        if (Parts.rigid is { } body)
            ReplayInterpolation.MakeDynamic(body);
        Parts.flightSimulation?.SetEnabled(true);
        pawn.hp.Set(0);
        pawn.OnDeadActionCalled(death);
    }

    private FlightFireSystem? WeaponAt(int index) => IsReady ? Parts.fireSystems.ElementAtOrDefault(index) : null;
}
