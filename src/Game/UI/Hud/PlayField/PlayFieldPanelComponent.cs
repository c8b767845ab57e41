/*
 * Runs the play field's cheat panel: buffs, supply and repair for the player's vehicle, and the
 * spawning of bots. OnActivate hooks up the controls and restores the collapsed state, and Update
 * keeps visibility and enabled buttons in line with the game. The two toggles go through SetCheat,
 * which keeps the active buff in a field so that the same instance can be dropped later.
 * OwnVehicle is looked up anew for each action and is null while the player is dead, so most
 * actions then do nothing. SpawnBots combines the chosen vehicle, count, team and aim.
 */
using Avalonia.Controls;
using Vantrel.Core.Buff;
using Vantrel.Core.FPS;

namespace Vantrel.Core;

/// <summary>
/// Cheats for the player's vehicle, and spawning of bots, if possible where the player aims.
/// Neither works while the vehicle is destroyed.
/// </summary>
public sealed class PlayFieldPanelComponent : UIChildComponent<PlayFieldPanelCtrl, PlayFieldPanel_ViewBinding>, IUpdatable
{
    private const string CollapsedClass = "pf-root--collapsed", SelectedCountClass = "g-selected";
    private const string SaveGroup = "PlayField", SaveKeyCollapsed = "Collapsed";

    /// <summary>Range of the aim ray, and radius around its hit in which further bots appear, in metres.</summary>
    private const float AimRayDistance = 2000, AimSpreadRadius = 25;

    /// <summary>Reduces the reload time by 90 %.</summary>
    private const float FastReload = -0.9f;

    private FloatingPanelDragHelper _dragHelper = null!;
    private int _spawnCount;
    /// <summary>
    /// The buff now on the vehicle, or null while the cheat is off. The same holds for
    /// _godModeBuff.
    /// </summary>
    private ReloadSpeedBuff? _reloadBuff;
    private GodModeBuff? _godModeBuff;

    /// <summary>Null for a random vehicle.</summary>
    private VehicleInfo? _botVehicle;

    /// <summary>
    /// Expects the mode to have this plugin, whereas Editor may be null, in which case the button
    /// for it is hidden.
    /// </summary>
    private static BotSpawnPlugin Bots => GameModeManager.Instance.GetGameMode()!.GetPlugin<BotSpawnPlugin>()!;
    private static PlayFieldEditorPlugin? Editor => GameModeManager.Instance.GetGameMode()!.GetPlugin<PlayFieldEditorPlugin>();

    /// <summary>The player's own vehicle, even while he uses a free camera or drives a friend's.</summary>
    private static BaseInitSystem? OwnVehicle => GameModeManager.Instance.TryGetMainPlayer(out AbstractBattlePlayer? player) && player.IsAlive ? player.Vehicle : null;

    // No unsubscribing: the view is rebuilt for each opening.
    public override void OnActivate()
    {
        view.CollapseButton.Click += (_, _) => SetCollapsed(!view.Root.Classes.Contains(CollapsedClass));
        view.SwitchVehicleButton.Click += (_, _) => SwitchVehicle();
        // Passes the field by reference, so SetCheat can replace the old buff and store the new
        // one in one go.
        view.FastReloadToggle.Changed += isOn => SetCheat(view.FastReloadToggle, ref _reloadBuff, isOn ? new ReloadSpeedBuff(isMultipleCoff: true, FastReload) : null);
        view.InvincibleToggle.Changed += isOn => SetCheat(view.InvincibleToggle, ref _godModeBuff, isOn ? MakeGodMode() : null);
        view.SupplyButton.Click += (_, _) => Supply();
        // Does nothing without a living vehicle or if its pawn cannot be supplied, as the cast
        // then gives null.
        view.RepairButton.Click += (_, _) => (OwnVehicle?.basePawn as ISupplyable)?.SupplyHP(SupplyState.Complete, 0);
        view.BotVehiclePickButton.Click += (_, _) => ModeAPI.ShowVehiclePicker("SelectVehicles", SetBotVehicle);
        view.BotVehicleClearButton.Click += (_, _) => SetBotVehicle(null);
        view.SpawnButton.Click += (_, _) => SpawnBots();
        view.ClearFieldButton.Click += (_, _) => Bots.ClearAllBots();
        view.FreeEditButton.Click += (_, _) => Editor!.EnterEditor();
        view.FreeEditButton.IsVisible = Editor is not null;
        foreach ((Button button, int count) in CountButtons())
            button.Click += (_, _) => SelectCount(count);

        // Sets the count and its highlight together, so that a spawn works before any count button
        // has been clicked.
        SelectCount(1);
        view.SwitchVehicleButton.IsVisible = BotSpawnPlugin.ShowSwitchVehicle;
        // The default of 0 means expanded, so the panel is open until the player first collapses
        // it.
        view.Root.Classes.Set(CollapsedClass, CommonDataManager.Instance.GetPropertyValue(SaveGroup, SaveKeyCollapsed, 0) == 1);
        // Must exist before AddListeners, which passes its methods to Listen.
        _dragHelper = new FloatingPanelDragHelper(SaveGroup, view.Root, view.DragHandle, (Control)view.Root.Parent!);
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Listen(_dragHelper.Register, _dragHelper.Unregister);
        // A newly picked vehicle carries none of the old buffs, so the panel has to hear of each
        // pick to reset its toggles.
        Listen(() => ModeAPI.RegisterPickVehicleCallBack(OnVehiclePicked), () => ModeAPI.UnRegisterPickVehicleCallBack(OnVehiclePicked));
    }

    public override void BindL10n()
    {
        // SetBotVehicle also calls this method to show a new choice, not only a change of
        // language.
        view.BotVehicleStatusLabel.Text = _botVehicle?.GetDisplayName() ?? $"{LocalizationManager.Get("Random")} ({LocalizationManager.Get("All")})";
        view.BotVehicleClearButton.IsEnabled = _botVehicle is not null;
        KeyPrompts.Bind(view.CursorHint, () => view.CursorHint.Text = KeyHint.ForPointer("FreeCursorHint"));
    }

    public void Update(float dt)
    {
        // Hide the panel behind the editor instead of closing it, so that the player's choices stay in effect.
        view.root.IsVisible = !GameModeMenuXmlComponent.IsMenuOpen && Editor?.IsEditorActive.Get() != true && HudVisibilityPolicy.ShowChrome(GameModeManager.Instance.HudContext.Get());

        // Aircraft and soldiers do not support all of these cheats.
        BaseInitSystem? own = OwnVehicle;
        // Without a living vehicle own is null, which matches no type, so these buttons are
        // disabled then too.
        view.FastReloadToggle.IsEnabled = view.RepairButton.IsEnabled = own is VehicleInitSystem;
        view.SupplyButton.IsEnabled = own is VehicleInitSystem or ArmyInitSystem;
        view.CursorHint.IsVisible = !InputActionManager.IsTouchScreen();
    }

    public override void OnDeactivate()
    {
        // Takes the cheats off the vehicle, or they would outlast the panel that can switch them
        // off. Skipped when the game quits or no living vehicle is left.
        if (!GameRoot.IsQuitting && OwnVehicle?.VehicleBuffContainer is { } buffs)
        {
            buffs.Drop(ref _reloadBuff, interrupted: true);
            buffs.Drop(ref _godModeBuff, interrupted: true);
        }

        base.OnDeactivate();
    }

    /// <summary>
    /// The only place that ties buttons to counts. Both the click handlers and the highlight use
    /// it, so a new count needs just one more entry here.
    /// </summary>
    private (Button Button, int Count)[] CountButtons() => [(view.Count1Button, 1), (view.Count3Button, 3), (view.Count5Button, 5), (view.Count10Button, 10)];

    private void SelectCount(int chosen)
    {
        _spawnCount = chosen;
        foreach ((Button button, int count) in CountButtons())
            button.Classes.Set(SelectedCountClass, count == chosen);
    }

    private void SetCollapsed(bool isCollapsed)
    {
        view.Root.Classes.Set(CollapsedClass, isCollapsed);
        CommonDataManager.Instance.SetPropertyValue(SaveGroup, SaveKeyCollapsed, isCollapsed ? 1 : 0);
    }

    private static void SwitchVehicle()
    {
        CrewVoiceManager.Instance.Dismiss();
        // Gives up the current vehicle before the choice of a new one opens. If the player is
        // already dead, only the choice opens.
        OwnVehicle?.basePawn?.OnDeadActionCalled(EDeadActionType.Abandon);
        GameModeManager.ShowPickVehicleUI(isForcePick: true);
    }

    /// <summary>Switches the cheats off, as they do not apply to the new vehicle.</summary>
    private void OnVehiclePicked(VehiclePickEvent pick)
    {
        (_reloadBuff, _godModeBuff) = (null, null);
        view.FastReloadToggle.SetQuietly(false);
        view.InvincibleToggle.SetQuietly(false);
    }

    private static GodModeBuff MakeGodMode()
    {
        GodModeBuff buff = RecycleClassManager.Get<GodModeBuff>();
        // Sets both values to the maximum, so that the buff lasts until it is dropped.
        buff.Duration = buff.MaxDuration = int.MaxValue;
        return buff;
    }

    /// <summary>
    /// Replaces the held buff with the wanted one; null switches the cheat off. Dropping comes
    /// first, so that two buffs of one cheat never add up.
    /// </summary>
    private static void SetCheat<T>(Toggle toggle, ref T? held, T? wanted) where T : class, IBuffCaster
    {
        if (OwnVehicle?.VehicleBuffContainer is { } buffs)
        {
            buffs.Drop(ref held, interrupted: true);
            buffs.AddBuff(held = wanted);
        }

        // Shows what is in effect, not what was clicked. If the player is dead when he switches
        // fast reload on, no buff is added, held stays null and the toggle goes back to off.
        toggle.SetQuietly(held is not null);
    }

    private static void Supply()
    {
        (OwnVehicle?.basePawn as ISupplyable)?.SupplyAmmunition(SupplyState.Complete, 0);
        // Besides the ammunition, this finishes the cooldown of crew skills. Buffs without a skill
        // instance, or whose skill is no IPositiveSkill, are left alone.
        OwnVehicle?.VehicleBuffContainer?.IterateBuffs<CrewSkillBuff>(static buff =>
        {
            if (buff.TryGetSkillInstance(out AbstractSkill? skill) && skill is IPositiveSkill called)
                called.CompleteCoolDown(1);
        });
    }

    private void SetBotVehicle(VehicleInfo? vehicle)
    {
        _botVehicle = vehicle;
        // The vehicle picker may answer after the panel has closed, when there are no labels left
        // to update.
        if (IsAlive)
            BindL10n();
    }

    private void SpawnBots()
    {
        // Needs a living vehicle and a camera, since both the aim and the facing come from the
        // camera.
        if (OwnVehicle is null || CamManager.Instance.GetGameCamera()?.Transform is not { } cameraTransform)
            return;

        TeamManager.Team team = view.EnemyToggle.Value ? TeamManager.GetEnemyTeam() : GameDataManager.PlayerTeam;
        bool hasAim = Physics.Raycast(cameraTransform.Position, cameraTransform.Forward, out RayHit aim, AimRayDistance, SceneLayers.EnvironmentMasks);
        // Drops the vertical part so that bots stand level. If the camera looks straight up or
        // down, almost nothing is left to look along, and the identity rotation is used.
        Vector3 ahead = cameraTransform.Forward with { Y = 0 };
        Quaternion facing = ahead.LengthSquared() > 0.001f ? Turn.Look(ahead) : Quaternion.Identity;
        for (int i = 0; i < _spawnCount; i++)
        {
            // The first bot goes exactly to the aim point and the others are scattered around it:
            // with a count of 5, one stands at the hit and four within 25 m of it.
            Vector2 off = i == 0 ? Vector2.Zero : Rand.Game.InCircle() * AimSpreadRadius;
            // Matters only if the ray has hit something. Both uses below check hasAim first, so a
            // miss never places a bot by this value. The offset is horizontal and keeps the height
            // of the hit.
            Vector3 position = aim.Point + new Vector3(off.X, 0, off.Y);
            // A random vehicle is picked anew for each bot, so one burst can be mixed. If no
            // vehicle is found, only this bot is left out and the loop goes on.
            if ((_botVehicle ?? (hasAim ? BotSpawnPlugin.PickFor(position) : BotVehiclePicker.Pick(BotSpawnPlugin.Candidates, null))) is not { } vehicle)
                continue;

            // Without an aim point, or where this vehicle would drown, the bot is still spawned,
            // but on a random ring and without the chosen facing. This is decided for each bot, as
            // a scattered position may lie in water while the aim point does not.
            if (hasAim && !SpawnPlacement.WouldDrown(vehicle, position))
                Bots.SpawnBotNear(vehicle, position, facing, team, view.AiAttackToggle.Value);
            else
                Bots.SpawnBotRandomRing(vehicle, team, view.AiAttackToggle.Value);
        }
    }
}
