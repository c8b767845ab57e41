/*
 * Turns throttle into thrust by way of a simulated engine speed. Each frame the propeller engine
 * advances its state and eases currentRPM towards that state's target. In the physics step
 * AeroSimComponent sets throttleRatio and then calls GetEnginePower, which reads currentRPM, so
 * thrust lags behind the throttle.
 */
namespace Vantrel.Core;

/// <summary>Base of the engines of an <see cref="AeroSimComponent"/>, which push along their own forward axis.</summary>
public abstract class AeroBaseEngineComponent : SceneComponent
{
    /// <summary>From 0 to 1.</summary>
    public float throttleRatio;
    public bool isEngineOn = true;

    /// <summary>In newtons.</summary>
    public abstract float GetEnginePower(Vector3 velocity);
}

/// <summary>A propeller engine. <see cref="Engine"/> explains the values.</summary>
public sealed class AeroEngineComponent : AeroBaseEngineComponent
{
    public Transform? animatedPropellerPivot;
    public Vector3 animatedPropellerPivotRotateAxis = Vector3.UnitZ;
    public SceneObject? slowPropeller;
    public SceneObject? fastPropeller;
    public bool isShowSlowPropellerInFastRpm;
    public float rpmToUseFastProp = 300;
    public float idleRPM = 400;
    public float maxRPM = 2800;
    public float forceAtMaxRPM = 4000;
    public AnimationCurve percentageForceAppliedVSAirspeedKTS = new();
    public float rpmLerpSpeed = 1.5f;

    private Propeller? _propeller;

    public BuffProperty enginePowerBuffedCoff { get; } = new();
    public PropValue<Engine.eEngineState> CurrentEngineState { get; } = new();
    public float currentRPM { get; private set; }

    public override float GetEnginePower(Vector3 velocity)
    {
        float bySpeed = percentageForceAppliedVSAirspeedKTS.Evaluate(velocity.Length() * Conversions.KnotsPerMetreASecond);
        // Idle gives no thrust. With the default values, 1600 rpm gives (1600 - 400) / 2400 = 0.5,
        // or 2000 N before curve and buff. The check avoids dividing by zero.
        float power = maxRPM > idleRPM ? Math.Clamp((currentRPM - idleRPM) / (maxRPM - idleRPM), 0, 1) : 0;
        return enginePowerBuffedCoff.GetBuffValue(bySpeed) * power * forceAtMaxRPM;
    }

    /// <summary>
    /// OnFrame uses the propeller without a null check, so this must run before it.
    /// </summary>
    protected override void OnFirstFrame() =>
        _propeller = new Propeller(animatedPropellerPivot, animatedPropellerPivotRotateAxis, slowPropeller, fastPropeller);

    protected override void OnFrame(float dt)
    {
        (float desiredRPM, Engine.eEngineState next) = CurrentEngineState.Get() switch
        {
            Engine.eEngineState.Off => (0, Engine.eEngineState.Starting),
            Engine.eEngineState.Starting => (idleRPM, Engine.eEngineState.Running),
            _ => (float.Lerp(idleRPM, maxRPM, throttleRatio), Engine.eEngineState.Running)
        };
        // Starting lasts one frame, as the state moves on each time. The target above still
        // belongs to the state before this change.
        CurrentEngineState.Set(isEngineOn ? next : Engine.eEngineState.Off);
        // At 0.02 s a frame, the default closes 3% of the gap: 400 towards 2800 becomes 472. The
        // cap stops long frames from overshooting.
        currentRPM = float.Lerp(currentRPM, desiredRPM, MathF.Min(rpmLerpSpeed * dt, 1));
        _propeller!.Show(currentRPM, currentRPM > rpmToUseFastProp, isShowSlowPropellerInFastRpm, dt);
    }
}
