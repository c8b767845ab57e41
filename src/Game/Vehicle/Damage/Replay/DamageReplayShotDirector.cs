namespace Vantrel.Core;

public enum EDamageReplayShot { SideProfile = 0, LowHero = 1, HighCrane = 2, RearQuarter = 3, FrontQuarter = 4, TopDown = 5, SlowOrbit = 6 }

/// <summary>
/// Framing of a damage replay: how the camera follows the shell, and where
/// it settles after the hit. At a yaw of 0, it is on the side from which the shell came.
/// </summary>
/// <param name="lookAhead">Distance ahead of the shell at which the camera aims after the hit.</param>
/// <param name="focusBias">Weight of the centre of the damage in that aim, from 0 to 1.</param>
/// <param name="sideSign">1 or -1: the side of the shell's path.</param>
public readonly record struct DamageReplayShotPlan(
    EDamageReplayShot shot, float followYaw, float followPitchStart, float followPitchEnd, float followDistanceStart, float followDistanceEnd,
    float settleYaw, float settlePitch, float settleDistanceStart, float settleDistanceEnd, float settleOrbitSpeed, float settleFov,
    float lookAhead, float focusBias, float sideSign = 1);

/// <summary>
/// Selects the framing of each replay by weighted random choice. Framings that suit the damage are more
/// likely, recent ones less. A few hits on one target share a framing, so that they can be compared.
/// </summary>
public sealed class DamageReplayShotDirector
{
    private const float SESSION_IDLE_GAP = 25, RECENT_SHOT_DAMP = 0.35f, SIDE_FLIP_CHANCE = 0.7f;
    private const int SESSION_MAX_HITS = 3, RECENT_SHOT_MEMORY = 3, DEEP_MODULE_COUNT = 3;
    private const float REPEAT_YAW_STEP = 6, REPEAT_PITCH_STEP = 2.5f, REPEAT_DISTANCE_STEP = 0.05f;
    private const float DEEP_PENETRATION = 2.5f, SHALLOW_PENETRATION = 1.5f;

    private static readonly DamageReplayShotPlan[] Plans =
    [
        new(EDamageReplayShot.SideProfile, 20, 24, 20, 4.2f, 3.2f, 92, 22, 4.8f, 4.1f, 0, 30, 1, 0.65f),
        new(EDamageReplayShot.LowHero, 26, 16, 10, 4, 3, 72, 7, 4.3f, 3.6f, 3.5f, 34, 1.2f, 0.5f),
        new(EDamageReplayShot.HighCrane, 22, 30, 34, 4.6f, 3.6f, 116, 44, 5.4f, 4.4f, -2.5f, 32, 1.4f, 0.8f),
        new(EDamageReplayShot.RearQuarter, 18, 22, 18, 4.4f, 3.4f, 142, 18, 5, 4.2f, -4, 33, 1.5f, 0.7f),
        new(EDamageReplayShot.FrontQuarter, 30, 26, 22, 4.2f, 3.3f, 56, 27, 5.1f, 4.3f, 3, 31, 0.9f, 0.55f),
        new(EDamageReplayShot.TopDown, 16, 34, 44, 4.8f, 4, 96, 62, 5.6f, 4.8f, 5, 34, 1.6f, 0.85f),
        new(EDamageReplayShot.SlowOrbit, 24, 24, 20, 4.3f, 3.3f, 100, 26, 4.9f, 4.4f, 9, 32, 1.2f, 0.7f)
    ];

    private static readonly float[] HitWeights = [3, 2, 2, 1.8f, 1.6f, 1, 1.8f], KillWeights = [1.4f, 2.6f, 3, 2, 1, 2.6f, 2];

    private readonly Queue<EDamageReplayShot> _recentShots = [];
    private float _sideSign = 1;
    private (int TargetId, int Hits, float LastTime, bool IsHighlight) _session;

    public static DamageReplayShotPlan DefaultPlan => Plans[0];

    public EDamageReplayShot CurrentShot { get; private set; }

    public static DamageReplayShotPlan GetBasePlan(EDamageReplayShot shot) => Enum.IsDefined(shot) ? Plans[(int)shot] : DefaultPlan;

    /// <param name="repeat">Number of earlier hits on this target with the same framing. Each varies it a little.</param>
    public static DamageReplayShotPlan BuildPlan(EDamageReplayShot shot, float sideSign, int repeat)
    {
        DamageReplayShotPlan plan = GetBasePlan(shot);
        float steps = repeat % 2 == 1 ? repeat : -repeat, further = 1 + REPEAT_DISTANCE_STEP * repeat;
        return plan with
        {
            sideSign = sideSign,
            settleYaw = plan.settleYaw + steps * REPEAT_YAW_STEP,
            settlePitch = Math.Clamp(plan.settlePitch + steps * REPEAT_PITCH_STEP, 4, 72),
            settleDistanceStart = plan.settleDistanceStart * further,
            settleDistanceEnd = plan.settleDistanceEnd * further
        };
    }

    /// <summary>Weight of a framing for this damage; 1 is neutral.</summary>
    public static float GetFocusMultiplier(EDamageReplayShot shot, in DamageReplayShotFocus focus)
    {
        bool isDeep = focus.penetrationDepth > DEEP_PENETRATION || focus.damagedModuleCount >= DEEP_MODULE_COUNT;
        bool isShallow = focus is { damagedModuleCount: < 2, penetrationDepth: < SHALLOW_PENETRATION };
        return !focus.valid ? 1 : shot switch
        {
            EDamageReplayShot.SideProfile => isDeep ? 1.6f : 1,
            EDamageReplayShot.LowHero => isShallow ? 1.8f : 0.7f,
            EDamageReplayShot.HighCrane => focus.hasDetonation ? 1.8f : isDeep ? 1.2f : 1,
            EDamageReplayShot.RearQuarter => isDeep ? 1.5f : 0.8f,
            EDamageReplayShot.FrontQuarter => isShallow ? 1.6f : 0.8f,
            EDamageReplayShot.TopDown => focus.hasDetonation ? 2 : isShallow ? 0.4f : 1,
            _ => isDeep ? 1.4f : 1
        };
    }

    public DamageReplayShotPlan Select(int targetId, DamageReplayShotFocus focus)
    {
        bool isHighlight = focus.isKill || focus.hasDetonation;
        if (targetId != _session.TargetId || DamageReplayClock.Now - _session.LastTime > SESSION_IDLE_GAP || _session.Hits >= SESSION_MAX_HITS || isHighlight && !_session.IsHighlight)
        {
            (CurrentShot, _sideSign) = (PickShot(focus), PickSide());
            _session = (targetId, 0, 0, isHighlight);
        }

        _session.LastTime = DamageReplayClock.Now;
        return BuildPlan(CurrentShot, _sideSign, _session.Hits++);
    }

    public EDamageReplayShot PickShot(DamageReplayShotFocus focus)
    {
        float[] weights = focus.isKill ? KillWeights : HitWeights;
        float lot = Enumerable.Range(0, Plans.Length).Sum(i => GetWeight(weights, i, focus)) * Rand.Cosmetic.Value();
        EDamageReplayShot shot = Plans[Enumerable.Range(0, Plans.Length).FirstOrDefault(i => (lot -= GetWeight(weights, i, focus)) < 0)].shot;

        _recentShots.Enqueue(shot);
        if (_recentShots.Count > RECENT_SHOT_MEMORY)
            _recentShots.Dequeue();
        return shot;
    }

    public float PickSide() => Rand.Cosmetic.Chance(SIDE_FLIP_CHANCE) ? -_sideSign : _sideSign;

    public float GetWeight(float[] weights, int index, in DamageReplayShotFocus focus) =>
        weights[index] * (_recentShots.Contains(Plans[index].shot) ? RECENT_SHOT_DAMP : 1) * GetFocusMultiplier(Plans[index].shot, focus);

    public void Reset()
    {
        _recentShots.Clear();
        (CurrentShot, _sideSign, _session) = (EDamageReplayShot.SideProfile, 1, default);
    }
}
