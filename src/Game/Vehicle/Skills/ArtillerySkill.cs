using Vantrel.Core.Utils;

namespace Vantrel.Core;

/// <summary>One volley of an artillery strike.</summary>
public sealed class ArtillerySpawnInfo
{
    public float dispersion;
    /// <summary>Angle of descent in degrees, coming from the world's X axis.</summary>
    public float attackAngle = 45;
    /// <summary>Number of shells: at least the first value, and fewer than the second unless they are equal.</summary>
    public Vector2 count = Vector2.One;
    /// <summary>Minimum and maximum delay of a shell after the call, in seconds.</summary>
    public Vector2 timeDelay;
    public float fromDistance = 800;
    /// <summary>The name of the shell among the skill's assets.</summary>
    public string artilleryBulletData = "";
}

[StoredName("Vantrel.Core.ArtillerySkillConfig")]
public sealed class ArtillerySkillConfig : AbstractPositiveSkillConfig
{
    public ArtillerySpawnInfo[] spawnInfos = [];

    public override Texture? GetDefaultSkillIcon() => Icons.artillerySkillIcon;

    public override string GetSkillDisplayName() => LocalizationManager.Get("ArtillerySupport");

    public override string GetSkillDescription() => GameTextUtil.Combine(TextSeparateType.NewLine, [.. spawnInfos.Select(volley => GetBulletData(volley) is { } shell
        ? LocalizationManager.Format("ArtillerySupportDescription", (int)volley.count.X, (int)volley.count.Y, shell.caliber, volley.timeDelay.Y.ToString("F1"))
        : null)]);

    public override AbstractSkill GetInstance() => new ArtillerySkill();

    public override bool IsOfflineModeSkill() => true;

    /// <summary>The shell of a volley; null if the asset is missing.</summary>
    public BulletData? GetBulletData(ArtillerySpawnInfo volley) => safeRefAssetProvider.TryGetAsset(volley.artilleryBulletData, out BulletData? shell) ? shell : null;
}

/// <summary>Calls an artillery strike on the point at which the player looks.</summary>
public sealed class ArtillerySkill : AbstractPositiveSkill<ArtillerySkillConfig>
{
    /// <summary>Limits the number of shells, so that bad values in content cannot freeze the game.</summary>
    private const int MaxShells = 256;

    private readonly Lifetime _life = new();
    private Vector3 _aimPosition;

    protected override void StartSkillInternal(IBuffReceiver receiver, ArtillerySkillConfig config)
    {
        base.StartSkillInternal(receiver, config);
        _life.Begin();
        foreach (ArtillerySpawnInfo volley in config.spawnInfos)
            VehicleVfxWarmup.Warm(config.GetBulletData(volley)?.bulletVFX);
    }

    protected override void StopSkillInternal(IBuffReceiver receiver, bool isInterrupt)
    {
        base.StopSkillInternal(receiver, isInterrupt);
        _life.End();
    }

    protected override Vector3 GetAimPosition() => _aimPosition;

    protected override bool TryPrepareSkillPrerequisites()
    {
        // The shells belong to the vehicle's first gun; a player's design may have none.
        if (Vehicle.vehicleComponents.tankfireList.Count == 0 || GetPlayerView() is not { } eye ||
            !RayUtil.isLineCastHitCamp(Vehicle.OwnerTeam, eye.Position, eye.Forward * AimRange, out RayHit hit, out _))
            return false;

        _aimPosition = hit.Point;
        return true;
    }

    protected override void DoSkill()
    {
        for (int i = 0; i < Config.spawnInfos.Length; i++)
        {
            Vector2 count = Config.spawnInfos[i].count;
            int shells = Math.Min(count.Y > count.X ? Rand.Game.Range((int)count.X, (int)count.Y) : (int)count.X, MaxShells);
            while (shells-- > 0)
                FireLater(i, _life.Token).Forget("A shell of an artillery strike");
        }
    }

    private async Task FireLater(int volleyIndex, CancellationToken token)
    {
        ArtillerySpawnInfo volley = Config.spawnInfos[volleyIndex];
        await Frame.Delay(Rand.Game.Range(volley.timeDelay.X, volley.timeDelay.Y), token);

        long uid = BulletUIDUtil.EncodeUID(Vehicle.GetIndex(), BulletUIDUtil.ARTILLERY_FIRE_INDEX, Vehicle.CountArtilleryShell(), volleyIndex);
        if (Config.GetBulletData(volley)?.GetActualBullet(uid) is not { } shell || BulletManager.Instance.GetBullet(shell) is not { } bullet)
            return;

        (float sin, float cos) = MathF.SinCos(volley.attackAngle * Turn.ToRadians);
        bullet.Position = _aimPosition + new Vector3(cos, sin, 0) * volley.fromDistance;
        bullet.Rotation = Turn.Look(_aimPosition - bullet.Position, Vector3.UnitZ);
        bullet.UseGravity = false;
        bullet.Dispersion = volley.dispersion;
        bullet.Initialize(uid, Vehicle.vehicleComponents.tankfireList[0], shell, bullet.Position);
        if (bullet.IsFlying(uid))
            bullet.Execute();
    }
}
