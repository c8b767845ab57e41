using Avalonia.Controls;
using Vantrel.Core.Buff;
using Vantrel.Core.FPS;

namespace Vantrel.Core;

/// <summary>Cheats for the player's vehicle, and bots to put where the player aims. Without a living vehicle only a change of it works.</summary>
public sealed class PlayFieldPanelComponent : UIChildComponent, IUpdatable
{
    private const string CollapsedClass = "pf-root--collapsed", SelectedCountClass = "g-selected";
    private const string SaveGroup = "PlayField", SaveKeyCollapsed = "Collapsed";

    /// <summary>In metres: how far the aim reaches, and how far around it further bots stand.</summary>
    private const float AimRayDistance = 2000, AimSpreadRadius = 25;

    /// <summary>Of the time to reload, a tenth is left.</summary>
    private const float FastReload = -0.9f;

    private FloatingPanelDragHelper _dragHelper = null!;
    private int _spawnCount;
    private ReloadSpeedBuff? _reloadBuff;
    private GodModeBuff? _godModeBuff;

    /// <summary>Null lets chance choose among all.</summary>
    private VehicleInfo? _botVehicle;

    private PlayFieldPanel_ViewBinding View => (PlayFieldPanel_ViewBinding)RootUI.ViewResource;
    private static BotSpawnPlugin Bots => GameModeManager.Instance.GetGameMode()!.GetPlugin<BotSpawnPlugin>()!;
    private static PlayFieldEditorPlugin? Editor => GameModeManager.Instance.GetGameMode()!.GetPlugin<PlayFieldEditorPlugin>();

    /// <summary>The player's own, also while the player looks through a camera or drives a friend's.</summary>
    private static BaseInitSystem? OwnVehicle => GameModeManager.Instance.TryGetMainPlayer(out AbstractBattlePlayer? player) && player.IsAlive ? player.Vehicle : null;

    // The screen is built anew for each opening, so its elements take their handlers with them.
    public override void OnActivate()
    {
        View.CollapseButton.Click += (_, _) => SetCollapsed(!View.Root.Classes.Contains(CollapsedClass));
        View.SwitchVehicleButton.Click += (_, _) => SwitchVehicle();
        View.FastReloadToggle.Changed += isOn => SetCheat(View.FastReloadToggle, ref _reloadBuff, isOn ? new ReloadSpeedBuff(isMultipleCoff: true, FastReload) : null);
        View.InvincibleToggle.Changed += isOn => SetCheat(View.InvincibleToggle, ref _godModeBuff, isOn ? MakeGodMode() : null);
        View.SupplyButton.Click += (_, _) => Supply();
        View.RepairButton.Click += (_, _) => (OwnVehicle?.basePawn as ISupplyable)?.SupplyHP(SupplyState.Complete, 0);
        View.BotVehiclePickButton.Click += (_, _) => ModeAPI.ShowVehiclePicker("SelectVehicles", SetBotVehicle);
        View.BotVehicleClearButton.Click += (_, _) => SetBotVehicle(null);
        View.SpawnButton.Click += (_, _) => SpawnBots();
        View.ClearFieldButton.Click += (_, _) => Bots.ClearAllBots();
        View.FreeEditButton.Click += (_, _) => Editor!.EnterEditor();
        View.FreeEditButton.IsVisible = Editor is not null;
        foreach ((Button button, int count) in CountButtons())
            button.Click += (_, _) => SelectCount(count);

        SelectCount(1);
        View.SwitchVehicleButton.IsVisible = BotSpawnPlugin.ShowSwitchVehicle;
        View.Root.Classes.Set(CollapsedClass, CommonDataManager.Instance.GetPropertyValue(SaveGroup, SaveKeyCollapsed, 0) == 1);
        _dragHelper = new FloatingPanelDragHelper(SaveGroup, View.Root, View.DragHandle, (Control)View.Root.Parent!);
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Hear(_dragHelper.Register, _dragHelper.Unregister);
        Hear(() => ModeAPI.RegisterPickVehicleCallBack(OnVehiclePicked), () => ModeAPI.UnRegisterPickVehicleCallBack(OnVehiclePicked));
    }

    public override void BindL10n()
    {
        View.BotVehicleStatusLabel.Text = _botVehicle?.GetDisplayName() ?? $"{LocalizationManager.Get("Random")} ({LocalizationManager.Get("All")})";
        View.BotVehicleClearButton.IsEnabled = _botVehicle is not null;
        KeySigns.Keep(View.CursorHint, () => View.CursorHint.Text = KeyHint.ForPointer("FreeCursorHint"));
    }

    public void Update(float dt)
    {
        // It stays behind the editor: what the player has chosen here goes on.
        View.root.IsVisible = !GameModeMenuXmlComponent.IsMenuOpen && Editor?.IsEditorActive.Get() != true && HudVisibilityPolicy.ShowChrome(GameModeManager.Instance.HudContext.Get());

        // Aircraft and soldiers lack some of what these change.
        BaseInitSystem? own = OwnVehicle;
        View.FastReloadToggle.IsEnabled = View.RepairButton.IsEnabled = own is VehicleInitSystem;
        View.SupplyButton.IsEnabled = own is VehicleInitSystem or ArmyInitSystem;
        View.CursorHint.IsVisible = !InputActionManager.IsTouchScreen();
    }

    public override void OnDeactivate()
    {
        if (!GameRoot.IsQuitting && OwnVehicle?.VehicleBuffContainer is { } buffs)
        {
            buffs.Drop(ref _reloadBuff, interrupted: true);
            buffs.Drop(ref _godModeBuff, interrupted: true);
        }

        base.OnDeactivate();
    }

    private (Button Button, int Count)[] CountButtons() => [(View.Count1Button, 1), (View.Count3Button, 3), (View.Count5Button, 5), (View.Count10Button, 10)];

    private void SelectCount(int chosen)
    {
        _spawnCount = chosen;
        foreach ((Button button, int count) in CountButtons())
            button.Classes.Set(SelectedCountClass, count == chosen);
    }

    private void SetCollapsed(bool isCollapsed)
    {
        View.Root.Classes.Set(CollapsedClass, isCollapsed);
        CommonDataManager.Instance.SetPropertyValue(SaveGroup, SaveKeyCollapsed, isCollapsed ? 1 : 0);
    }

    private static void SwitchVehicle()
    {
        OwnVehicle?.basePawn?.OnDeadActionCalled(EDeadActionType.Abandon);
        GameModeManager.ShowPickVehicleUI(isForcePick: true);
    }

    /// <summary>The cheats stay behind with the old vehicle.</summary>
    private void OnVehiclePicked(VehiclePickEvent pick)
    {
        (_reloadBuff, _godModeBuff) = (null, null);
        View.FastReloadToggle.SetQuietly(false);
        View.InvincibleToggle.SetQuietly(false);
    }

    private static GodModeBuff MakeGodMode()
    {
        GodModeBuff buff = RecycleClassManager.Get<GodModeBuff>();
        buff.Duration = buff.MaxDuration = int.MaxValue;
        return buff;
    }

    private static void SetCheat<T>(Toggle toggle, ref T? held, T? wanted) where T : class, IBuffCaster
    {
        if (OwnVehicle?.VehicleBuffContainer is { } buffs)
        {
            buffs.Drop(ref held, interrupted: true);
            buffs.AddBuff(held = wanted);
        }

        toggle.SetQuietly(held is not null);
    }

    private static void Supply()
    {
        (OwnVehicle?.basePawn as ISupplyable)?.SupplyAmmunition(SupplyState.Complete, 0);
        OwnVehicle?.VehicleBuffContainer?.IterateBuffs<CrewSkillBuff>(static buff =>
        {
            if (buff.TryGetSkillInstance(out AbstractSkill? skill) && skill is IPositiveSkill called)
                called.CompleteCoolDown(1);
        });
    }

    private void SetBotVehicle(VehicleInfo? vehicle)
    {
        _botVehicle = vehicle;
        if (IsAlive)
            BindL10n();
    }

    private void SpawnBots()
    {
        if (OwnVehicle is null || CamManager.Instance.GetGameCamera()?.Transform is not { } eye)
            return;

        TeamManager.Team team = View.EnemyToggle.Value ? TeamManager.GetEnemyTeam() : GameDataManager.PlayerTeam;
        bool hasAim = Physics.Raycast(eye.Position, eye.Forward, out RayHit aim, AimRayDistance, SceneLayers.EnvironmentMasks);
        Vector3 ahead = eye.Forward with { Y = 0 };
        Quaternion facing = ahead.LengthSquared() > 0.001f ? Turn.Look(ahead) : Quaternion.Identity;
        for (int i = 0; i < _spawnCount; i++)
        {
            Vector2 off = i == 0 ? Vector2.Zero : Rand.Game.InCircle() * AimSpreadRadius;
            Vector3 place = aim.Point + new Vector3(off.X, 0, off.Y);
            if ((_botVehicle ?? (hasAim ? BotSpawnPlugin.PickFor(place) : BotVehiclePicker.Pick(BotSpawnPlugin.Candidates, null))) is not { } vehicle)
                continue;

            if (hasAim && !FreePlace.WouldDrown(vehicle, place))
                Bots.SpawnBotNear(vehicle, place, facing, team, View.AiAttackToggle.Value);
            else
                Bots.SpawnBotRandomRing(vehicle, team, View.AiAttackToggle.Value);
        }
    }
}
