namespace Vantrel.Core;

/// <summary>What comes out of one exhaust pipe: a plume, puffs of soot, and hot air where the player's settings allow it.</summary>
public sealed class ExhaustOutlet
{
    public const string SmokeSpawnName = "EngineSmoke";
    public const string HazeSpawnName = "EngineSmokeHaze";

    private const float PlumeBuoyancy = 0.55f, SootBuoyancy = 0.45f, HazeBuoyancy = 0.35f;

    private readonly SceneObject _smokeRoot;
    private readonly SceneObject? _hazeRoot;
    private readonly ParticleSystem _plume;
    private readonly ParticleNoise? _eddies;

    private ExhaustOutlet(SceneObject smoke, ParticleSystem plume, ParticleSystem? soot, SceneObject? haze, bool hasEddies)
    {
        _smokeRoot = smoke;
        _hazeRoot = haze;
        (_plume, _eddies) = (plume, plume.Motion.Noise);
        if (!hasEddies)
            plume.Motion.Noise = null;
        Plume = new ExhaustChannel(plume, PlumeBuoyancy);
        Soot = new ExhaustChannel(soot, SootBuoyancy);
        Haze = new ExhaustChannel(haze?.GetBelow<ParticleSystem>(inactive: true), HazeBuoyancy);
    }

    public ExhaustChannel Plume { get; }
    public ExhaustChannel Soot { get; }
    public ExhaustChannel Haze { get; }

    /// <summary>Creates the exhaust of a pipe. Null while the effect is not available, or if it has no plume.</summary>
    /// <param name="point">The end of the pipe.</param>
    /// <param name="hasEddies">Whether the plume may swirl.</param>
    /// <param name="hasHaze">Whether hot air is shown.</param>
    public static ExhaustOutlet? Build(Transform point, bool hasEddies, bool hasHaze)
    {
        if (Spawn(SmokeSpawnName, point) is not { } smoke)
            return null;

        List<ParticleSystem> systems = smoke.Collect<ParticleSystem>(inactive: true);
        if (systems.FindLast(static system => system.Loops) is not { } plume)
        {
            GameLog.Error(LogModule.Vehicle, "Engine smoke prefab has no looping plume system");
            PoolManager.RecycleObject(SmokeSpawnName, smoke);
            return null;
        }

        return new ExhaustOutlet(smoke, plume, systems.FindLast(static system => !system.Loops), hasHaze ? Spawn(HazeSpawnName, point) : null, hasEddies);
    }

    public void SetPlaying(bool isPlaying, ParticleStop how)
    {
        Plume.SetPlaying(isPlaying, how);
        Soot.SetPlaying(isPlaying, how);
        Haze.SetPlaying(isPlaying, how);
    }

    /// <summary>Restores the effects before returning them: the next user may need all their parts.</summary>
    public void Release()
    {
        _plume.Motion.Noise = _eddies;
        PoolManager.RecycleObject(SmokeSpawnName, _smokeRoot);
        PoolManager.RecycleObject(HazeSpawnName, _hazeRoot);
    }

    private static SceneObject? Spawn(string effect, Transform point)
    {
        SceneObject? spawned = PoolManager.CreateObject(effect, point.Position, Turn.Angles(point.Rotation), recycleOldest: false);
        if (spawned is null)
            return null;

        spawned.Transform.SetParent(point);
        spawned.Transform.SetLocalPose(Vector3.Zero, Quaternion.Identity);
        return spawned;
    }
}
