namespace Vantrel.Core;

public struct IdentityConfig
{
    public TeamManager.Team team;
    public InstanceNetType netType;
    public VehicleInfo.Type vehicleType;
    public BaseInitSystem? initSystem;
}

/// <summary>
/// The identity and state of a unit for nameplates, maps and bots. Nameplates compare the versions of its values, and redraw only what is
/// new.
/// </summary>
public sealed class Identity : GameComponent<IdentityConfig>
{
    /// <summary>Seconds after which the next death removes a dead unit from <see cref="GlobalDestroyedList"/>.</summary>
    private const float DestroyedHoldSeconds = 4;

    /// <summary>Hits within this many seconds are shown as one sum.</summary>
    private const float DamageMergeWindow = 3;

    /// <summary>Seconds for which a noticed unit stays revealed.</summary>
    private const float NoticedSeconds = 5;

    /// <summary>The living units of a battle.</summary>
    public static readonly List<Identity> GlobalTeamList = [];
    public static readonly List<Identity> GlobalTeamRedList = [];
    public static readonly List<Identity> GlobalTeamBlueList = [];

    /// <summary>Units that died recently, in the order of their deaths.</summary>
    public static readonly List<Identity> GlobalDestroyedList = [];

    private float _showT;
    private bool _isHidden = true;

    public TeamManager.Team ownerTeam => Config.team;
    public VehicleInfo.Type vehicleType => Config.vehicleType;
    public BaseInitSystem? baseInitSystem => Config.initSystem;
    public bool IsEnemy => Config.team != GameDataManager.PlayerTeam;

    public bool isDestroyed { get; private set; }
    public int InitialHP { get; private set; }
    public int CurrentHP { get; private set; }
    public bool IsPlateEligible { get; private set; }

    public string? OwnerName { get; private set; }
    public string? VehicleName { get; private set; }
    public string? RankText { get; private set; }

    /// <summary>
    /// Increases when the texts of the plate change, also when this object is reused
    /// for another unit: the plate of the previous unit may still exist then.
    /// </summary>
    [field: KeepOnRecycle("A nameplate must see that this is another unit.")]
    public int NameVersion { get; private set; }

    public int PrevHP { get; private set; }
    public int HpVersion { get; private set; }

    public int AccumulatedDamage { get; private set; }
    public float LastDamageTime { get; private set; }
    public int DamageVersion { get; private set; }

    /// <summary>The effect of a hit, as the plate shows it.</summary>
    public string? InfoText { get; private set; }
    public float InfoSetTime { get; private set; }
    public int InfoVersion { get; private set; }

    public EClientTacticAction TacticAction { get; private set; }
    public float TacticSetTime { get; private set; }
    public int TacticVersion { get; private set; }

    /// <summary>Whether the living unit has the buff of a broken track.</summary>
    public bool IsFixingTrack => !isDestroyed && baseInitSystem?.VehicleBuffContainer?.GetBuff<VehicleTrackDamagedBuff>() is not null;
    public float DestroyedTime { get; private set; }

    public override void OnActivate()
    {
        base.OnActivate();
        if (baseInitSystem is null)
            return;

        GlobalTeamList.Add(this);
        if (ownerTeam == TeamManager.Team.red)
            GlobalTeamRedList.Add(this);
        else if (ownerTeam == TeamManager.Team.blue)
            GlobalTeamBlueList.Add(this);
        // The player's own unit is eligible as well: it gets a plate while the player drives another one.
        IsPlateEligible = true;
    }

    public override void AddListeners()
    {
        base.AddListeners();
        if (baseInitSystem?.basePawn is { } pawn)
            Listen(pawn.hp, UpdateHP);
    }

    /// <summary>Sets names and full hit points of the plate. Shows a friend for a moment, and hides an enemy.</summary>
    public void SetOwnerInfo(string ownerName, string vehicleName, int initHealth)
    {
        InitialHP = CurrentHP = PrevHP = initHealth;
        HpVersion++;
        OwnerName = ownerName;
        VehicleName = vehicleName;
        RankText = baseInitSystem?.VehicleInfo?.GetDisplayRank() ?? "";
        NameVersion++;
        if (IsEnemy)
            Hide();
        else
            Show(NoticedSeconds);
    }

    /// <summary>Reveals the unit for some seconds. If the mode has its own rules of vision, they decide.</summary>
    public void Show(float duration)
    {
        if (VisionPlugin.Instance is { } vision)
        {
            vision.Reveal(baseInitSystem, duration);
            return;
        }

        _isHidden = false;
        _showT = GameTime.Now + duration;
    }

    public void Hide() => _isHidden = true;

    /// <summary>For enemies: whether the unit is hidden from the local player's team.</summary>
    public bool IsHidden() => VisionPlugin.Instance is { } vision
        ? !vision.IsVisibleToTeam(baseInitSystem, GameDataManager.PlayerTeam)
        : _isHidden || GameTime.Now > _showT;

    public void ApplyInfo(string info)
    {
        InfoText = info;
        InfoSetTime = GameTime.Now;
        InfoVersion++;
        if (IsEnemy && info.Length > 0)
            Show(NoticedSeconds);
    }

    /// <summary>
    /// Shows the effect of a shot above the unit. While players drive, they see this for enemies only after their
    /// own shots: otherwise they would take an ally's hit for theirs. The shot reveals the enemy in any case.
    /// </summary>
    public void ApplyShotInfo(IBaseFireSystem? weapon, string info)
    {
        bool isDriving = LocalPlayerController.HasPossessedPawn && !LocalPlayerController.IsLookingAway;
        if (IsEnemy && isDriving && weapon?.IsShowHitDamage != true)
            Show(NoticedSeconds);
        else
            ApplyInfo(info);
    }

    public void SetTacticAction(EClientTacticAction action)
    {
        TacticAction = action;
        TacticSetTime = GameTime.Now;
        TacticVersion++;
    }

    public void HideSetTacticAction() => TacticSetTime = float.NegativeInfinity;

    /// <summary>Updates the hit points on the plate. Lost ones are also shown as damage, and reveal an enemy.</summary>
    public void UpdateHP(int beforeHP, int currentHP)
    {
        int lost = CurrentHP - currentHP;
        RestoreHP(currentHP);
        if (lost <= 0)
            return;

        AddDamage(lost);
        if (IsEnemy)
            Show(NoticedSeconds);
    }

    /// <summary>Sets the hit points without showing damage. Call before the pawn's hit points change, or the change counts as a hit.</summary>
    public void RestoreHP(int hitPoints)
    {
        PrevHP = CurrentHP;
        CurrentHP = hitPoints;
        HpVersion++;
    }

    public void AddDamage(int dmg)
    {
        float now = GameTime.Now;
        AccumulatedDamage = now - LastDamageTime < DamageMergeWindow ? AccumulatedDamage + dmg : dmg;
        LastDamageTime = now;
        DamageVersion++;
    }

    public void OnOwnerDestroyed()
    {
        if (isDestroyed)
            return;

        isDestroyed = true;
        DestroyedTime = GameTime.Now;
        SetEnabled(false);
        RemoveFromGlobalLists();
        while (GlobalDestroyedList.Count > 0 && DestroyedTime - GlobalDestroyedList[0].DestroyedTime > DestroyedHoldSeconds)
            GlobalDestroyedList.RemoveAt(0);
        GlobalDestroyedList.Add(this);
    }

    public void RemoveFromGlobalLists()
    {
        GlobalTeamList.Remove(this);
        GlobalTeamRedList.Remove(this);
        GlobalTeamBlueList.Remove(this);
        GlobalDestroyedList.Remove(this);
    }

    public static void ClearGlobalLists()
    {
        GlobalTeamList.Clear();
        GlobalTeamRedList.Clear();
        GlobalTeamBlueList.Clear();
        GlobalDestroyedList.Clear();
    }

    public override void OnDeactivate()
    {
        base.OnDeactivate();
        RemoveFromGlobalLists();
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        isDestroyed = false;
        InitialHP = CurrentHP = PrevHP = 0;
        IsPlateEligible = false;
        OwnerName = VehicleName = RankText = InfoText = null;
        HpVersion = DamageVersion = InfoVersion = TacticVersion = 0;
        AccumulatedDamage = 0;
        LastDamageTime = InfoSetTime = TacticSetTime = DestroyedTime = 0;
        TacticAction = 0;
        _showT = 0;
        _isHidden = true;
    }
}
