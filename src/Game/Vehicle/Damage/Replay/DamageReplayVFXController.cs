using Vantrel.Core.Utils;
using Window = Vantrel.Core.GameMainInternalDamageReplayUIComponent;

namespace Vantrel.Core;

/// <summary>Effects of a damage replay: the shell, its fragments, its hole, and dots on the picture. Positions are in the space of a root.</summary>
/// <param name="dotPool">Provides the dots, which lie over the picture.</param>
public sealed class DamageReplayVFXController(UIPoolComponent dotPool) : IDisposable
{
    public const string FRAGMENT_STREAK_VFX = "FragmentStreak", DEFAULT_WEAPON_PROJECTILE = "WeaponProjectile", HoleEffect = "HoleEffect";

    /// <summary>Length of the shell's path that is shown before the hit, and after it has left the unit. In metres.</summary>
    public const float ApproachLength = 2, ExitLength = 1;

    private const int MaxDots = 250, MinHoleCaliberMm = 20;

    /// <summary>In millimetres. Smaller shells are drawn in this size, or they could not be seen.</summary>
    private const float MinDrawnCaliberMm = 45;

    private static readonly ShaderProperty BaseColor = ShaderProperty.Id("_BaseColor");
    private static readonly AnimationCurve Swelling = AnimationCurve.Ease(0, 0.3f, 1, 2);

    private readonly List<ActiveBurst> _activeBursts = [];
    private Camera? _replayCamera;
    private CertainFrameCameraRTComponent? _certainFrame;
    private ELevelMoreMoreOption _moduleDamageReplay;
    private Mesh? _shellMesh;
    private bool _isDisposed;

    /// <summary>How heavy a shell looks: 0 for the smallest shell that leaves a hole, 1 for those of battleships.</summary>
    public static float WeightOf(BulletData shell) => Math.Clamp((shell.caliber - MinHoleCaliberMm) / 360f, 0, 1);

    /// <summary>The kind of shell that the ID names. Null for a fire, and once the shooter has left.</summary>
    public static BulletData? ResolveBulletData(IBaseFireSystem? fireOwner, long bulletUid)
    {
        BulletUIDUtil.DecodeUID(bulletUid, out _, out _, out _, out long kind);
        return BulletUIDUtil.IsBullet(bulletUid) ? fireOwner?.GetBulletAtIndex((int)kind)?.GetActualBullet(bulletUid) : null;
    }

    /// <summary>Segments of the shell's path, each with the time in milliseconds at which it ends.</summary>
    public static List<(Vector3 Start, Vector3 End, float EndTime)> BuildKernelPaths(InternalModuleDamageInfo record)
    {
        List<(Vector3, Vector3, float)> paths = [(record.hitPoint - ApproachLength * record.bulletDir, record.hitPoint, Window.FOLLOW_BULLET_TIME)];
        if (record.kernelDistance <= 0 || record.kernelMovePoints.Count == 0)
            return paths;

        paths.AddRange(record.kernelMovePoints.Select(step => (step.From, step.To, TimeAt(step.Distance))));
        if (record.isFullPenetration)
        {
            (Vector3 from, Vector3 to, float distance) = record.kernelMovePoints[^1];
            paths.Add((to, to + ExitLength * VectorMath.NormalizeOrZero(to - from), TimeAt(distance + Vector3.Distance(from, to))));
        }

        return paths;

        float TimeAt(float distance) => Window.FOLLOW_BULLET_TIME + distance * Window.SCALE_FRAG_TIME / record.kernelDistance;
    }

    public void SetCamera(Camera camera, CertainFrameCameraRTComponent frameComponent) => (_replayCamera, _certainFrame) = (camera, frameComponent);

    public void SetQualityLevel(ELevelMoreMoreOption level) => _moduleDamageReplay = level;

    public int GetFillerPerSegment() => _moduleDamageReplay switch { ELevelMoreMoreOption.low => 0, ELevelMoreMoreOption.middle => 4, _ => 8 };

    /// <summary>Animates the shell along its path. False if it cannot be shown.</summary>
    /// <param name="onFollowPosUpdate">Receives the shell's position in each frame.</param>
    public bool TryCreateKernel(InternalModuleDamageInfo record, Transform root, Action<Vector3>? onFollowPosUpdate, CancellationToken token)
    {
        if (ResolveBulletData(record.fireOwner, record.bulletUid) is not { bulletVFX: { } look } shell)
            return false;

        // Never reuse the oldest effect: it may belong to a shell in flight.
        string own = look.overrideWeaponProjectileEffects.Find(PoolManager.HasObject) ?? look.weaponProjectileEffect;
        foreach (string key in (ReadOnlySpan<string>)[own, DEFAULT_WEAPON_PROJECTILE])
        {
            if (PoolManager.CreateObject(key, root.ToWorld(record.hitPoint - ApproachLength * record.bulletDir), recycleOldest: false) is not { } projectile)
                continue;

            AnimateKernelAsync(BuildKernelPaths(record), root, shell, projectile, key, onFollowPosUpdate, token).Forget("The shell of a replay");
            return true;
        }

        return false;
    }

    /// <summary>Animates the streaks. Takes over the burst, and returns it to its pool.</summary>
    public void PlayBurst(FragmentBurstData burst, Transform root, int fillerPerSegment, bool spawnHitDots)
    {
        if (!_isDisposed && burst.segments.Count > 0)
        {
            if (PoolManager.CreateObject(FRAGMENT_STREAK_VFX, Vector3.Zero, recycleOldest: false)?.Get<FragmentStreakRenderer>() is { } renderer)
            {
                renderer.Play(burst, root, fillerPerSegment);
                var dots = new PriorityQueue<Vector3, float>(burst.segments.Where(_ => spawnHitDots).Select(static segment => (segment.end, segment.delay + segment.growDuration)));
                _activeBursts.Add(new ActiveBurst(renderer, root, DamageReplayClock.Now, dots));
            }
            else
            {
                GameLog.Info(LogModule.UI, "[DamageReplay] fragment streak VFX returned null from pool");
            }
        }

        RecycleClassManager.Return(burst);
    }

    /// <summary>Shows a streak in place of a shell.</summary>
    public void CreateTracerBurst(Transform root, Vector3 start, Vector3 end, float growDuration)
    {
        FragmentBurstData burst = RecycleClassManager.Get<FragmentBurstData>();
        burst.segments.Add(new FragmentBurstData.Segment(start, end, 0, growDuration, EShellPointType.Kinetic, 1));
        PlayBurst(burst, root, 0, spawnHitDots: false);
    }

    public void CreateFragmentBurst(InternalModuleDamageInfo record, Transform root, bool spawnHitDots) =>
        PlayBurst(FragmentBurstData.CaptureFrom(record, Window.SCALE_FRAG_TIME, Window.SCALE_MAX_DISTANCE_SCALE), root, GetFillerPerSegment(), spawnHitDots);

    /// <param name="scale">Width of the dot on the screen.</param>
    /// <param name="isScalable">Whether the dot grows while it fades.</param>
    public void CreateShellDot(Transform root, Vector3 localPoint, float scale, float dotDuration, bool isScalable)
    {
        if (_replayCamera is null || dotPool.GetActiveCount() >= MaxDots)
            return;

        new ShellDot
        {
            worldCamera = _replayCamera,
            certainFrame = _certainFrame!,
            pool = dotPool,
            root = root,
            localPosition = localPoint,
            scale = scale,
            duration = dotDuration,
            scaleCurve = isScalable ? Swelling : null
        }.RegisterComponent();
    }

    public async Task AsyncCreateOverPressure(Transform root, Vector3 localPoint, float radius, float delayTime, CancellationToken token)
    {
        if (radius <= 0)
            return;

        await DamageReplayClock.Delay(delayTime / 1000, token);
        CreateShellDot(root, localPoint, MathF.Round(radius * 10), 0.75f, isScalable: true);
    }

    public void CreateHoleEffect(Transform root, BulletData? bulletData, Vector3 localHitPoint, Vector3 localHitDir, Vector3 localNormal)
    {
        if (_isDisposed || bulletData is not { caliber: >= MinHoleCaliberMm } ||
            PoolManager.CreateObject(HoleEffect, Vector3.Zero, recycleOldest: false)?.Get<ShellHole>() is not { } hole)
            return;

        hole.Transform.LocalScale = new Vector3(0.0002f * bulletData.caliber + 0.02f);
        (hole.root, hole.hitPoint, hole.hitDir, hole.hitNormal) = (root, localHitPoint, localHitDir, localNormal);
        hole.RegisterComponent(1 + 2 * WeightOf(bulletData));
    }

    public void Tick()
    {
        for (int i = _activeBursts.Count - 1; i >= 0; i--)
        {
            (FragmentStreakRenderer renderer, Transform root, float start, PriorityQueue<Vector3, float> dots) = _activeBursts[i];
            float time = DamageReplayClock.Now - start;
            if (renderer.IsGone || renderer.IsOrphaned || renderer.IsFinished(time))
            {
                RecycleBurstAt(i);
                continue;
            }

            renderer.SetTime(time);
            while (dots.TryPeek(out _, out float due) && due <= time)
                CreateShellDot(root, dots.Dequeue(), 4, 1, isScalable: false);
        }
    }

    public void CancelBursts()
    {
        for (int i = _activeBursts.Count - 1; i >= 0; i--)
            RecycleBurstAt(i);
    }

    public void Dispose()
    {
        _isDisposed = true;
        CancelBursts();
        _shellMesh?.Dispose();
        (_replayCamera, _certainFrame, _shellMesh) = (null, null, null);
    }

    /// <summary>Builds the mesh of a shell, which is one calibre wide and has its tip at the origin.</summary>
    private static Mesh BuildShellMesh()
    {
        var builder = new MeshBuilder();
        builder.AddLathe(Vector3.Zero, Vector3.UnitZ, 12, (0, -4), (0.5f, -4), (0.5f, -1.7f), (0.4f, -1), (0.22f, -0.4f), (0, 0));
        return builder.Build("Replayed shell");
    }

    private void RecycleBurstAt(int index)
    {
        FragmentStreakRenderer renderer = _activeBursts[index].Renderer;
        _activeBursts.RemoveAt(index);
        if (renderer.IsGone)
            return;

        renderer.OnRecycled();
        PoolManager.RecycleObject(FRAGMENT_STREAK_VFX, renderer.Object);
    }

    /// <summary>Creates a visible shell. The usual effect of a gun's shell is hardly visible in slow motion.</summary>
    private DamageReplayInternalModule CreateShellBody(BulletData shell)
    {
        DamageReplayInternalModule body = DamageReplayAssetManager.Instance.GetPooledMesh(_shellMesh ??= BuildShellMesh(), layer: -1);
        body.Transform.LocalScale = new Vector3(MathF.Max(shell.caliber, MinDrawnCaliberMm) / 1000);
        body.meshRenderer.Overrides.Set(BaseColor, Color.White);
        if (DamageReplayAssetManager.Instance.internalModuleOutlineXRayMat is { } bright)
            body.meshRenderer.Material = DamageReplayAssetManager.Instance.GetProjectileViewVariant(bright);
        return body;
    }

    private async Task AnimateKernelAsync(
        List<(Vector3 Start, Vector3 End, float EndTime)> paths, Transform root, BulletData shell, SceneObject projectile, string key, Action<Vector3>? onFollowPosUpdate, CancellationToken token)
    {
        DamageReplayInternalModule body = CreateShellBody(shell);
        try
        {
            projectile.Get<PoolItemComponent>()?.SetToBulletReplayMode();
            float began = DamageReplayClock.Now, startTime = 0;
            foreach ((Vector3 start, Vector3 end, float endTime) in paths)
            {
                while ((DamageReplayClock.Now - began) * 1000 is var time && time < endTime && projectile.Exists() && root.Object.Active)
                {
                    Vector3 position = Vector3.Lerp(start, end, Math.Clamp((time - startTime) / (endTime - startTime), 0, 1));
                    projectile.Transform.SetPose(root.ToWorld(position), start == end ? projectile.Transform.Rotation : Turn.Look(root.DirectionToWorld(end - start)));
                    body.Transform.SetPose(projectile.Transform.Position, projectile.Transform.Rotation);
                    onFollowPosUpdate?.Invoke(position);
                    await Frame.Next(token);
                }

                startTime = endTime;
            }
        }
        catch (Exception e) when (e is not OperationCanceledException)
        {
            GameLog.Error(LogModule.UI, "Failed to run the weapon projectile logic due to", e);
        }
        finally
        {
            PoolManager.RecycleObject(key, projectile);
            if (DamageReplayAssetManager.IsValid)
                DamageReplayAssetManager.Instance.ReleasePooledMesh(body);
        }
    }

    /// <param name="Dots">End points of the streaks, by the time at which they are reached.</param>
    private readonly record struct ActiveBurst(FragmentStreakRenderer Renderer, Transform Root, float StartTime, PriorityQueue<Vector3, float> Dots);
}
