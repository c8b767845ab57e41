/*
 * Hosts the soldier's status panel and rebuilds its two parts for each pawn. InitComponents stores
 * the pawn before it adds the parts, as they read it through ArmyXmlComponent. The health part
 * redraws when the pawn's hp changes. The weapon part redraws its ammunition when a weapon's
 * bullet count changes, and its name and icon as well when another weapon is selected.
 */
using Avalonia.Controls;
using Vantrel.Core.FPS;

namespace Vantrel.Core;

/// <summary>Status panel of the player's soldier: health and weapon.</summary>
public sealed class ArmyXmlCtrl : UIGameComponent
{
    public BattleArmyPawn? armyPawn { get; private set; }

    public ArmyPanel_ViewBinding? GetView() => ViewResource as ArmyPanel_ViewBinding;

    public override string GetLoadPath() => "armypanel_ui.udoc";
    public override int GetUIOrder() => 20;
    public override Type GetViewType() => typeof(ArmyPanel_ViewBinding);
    public override UiBand? GetPanelSettings() => UiBand.Battle;

    public void InitComponents(BattleArmyPawn pawn)
    {
        // Removes the parts of the former pawn while armyPawn still refers to it.
        RemoveChildren();
        armyPawn = pawn;
        AddChild<ArmyXmlHealthComponent>();
        AddChild<ArmyXmlWeaponInfoComponent>();
    }
}

public sealed class ArmyPanel_ViewBinding : UdocUIViewResource
{
    public Control HealthGroup = null!, WeaponGroup = null!;
    public Bar HealthBarFill = null!;
    public TextBlock HealthText = null!, WeaponName = null!, AmmoReserve = null!, AmmoCurrent = null!;
    public Icon WeaponIcon = null!;
}

/// <summary>Part of a soldier's status panel.</summary>
public abstract class ArmyXmlComponent : UIChildComponent<ArmyXmlCtrl, ArmyPanel_ViewBinding>
{
    protected BattleArmyPawn ArmyPawn => ctrl.armyPawn!;
}

/// <summary>The soldier's hit points, in battles that use them.</summary>
public sealed class ArmyXmlHealthComponent : ArmyXmlComponent
{
    private const float LOW_HP_THRESHOLD = 0.25f;

    public override void AddListeners()
    {
        base.AddListeners();
        view.HealthGroup.IsVisible = GameDataManager.IsHpRequired;
        Listen(ArmyPawn.hp, (_, _) => UpdateHP());
        // Draws the starting value, as the listener is there for later changes.
        UpdateHP();
    }

    private void UpdateHP()
    {
        // Damage can exceed what is left: -20 of 100 shows as "0 / 100", with an empty bar.
        int hp = Math.Max(ArmyPawn.hp.Get(), 0);
        // The lower bound of 1 prevents a division by zero, and the cast to float keeps 30 of 100
        // from becoming 0.
        float fraction = hp / (float)Math.Max(ArmyPawn.defaultHP, 1);
        view.HealthBarFill.Value = fraction;
        view.HealthText.Text = $"{hp} / {ArmyPawn.defaultHP}";
        // The threshold itself counts as low: 25 of 100 sets the class, 26 clears it.
        view.HealthGroup.Classes.Set("ap-health-low", fraction <= LOW_HP_THRESHOLD);
    }
}

/// <summary>Current weapon, and the rounds in its magazine.</summary>
public sealed class ArmyXmlWeaponInfoComponent : ArmyXmlComponent
{
    private readonly VehicleThumbnailBinder _thumbBinder = new();

    private ArmyPawnDriver Driver => ArmyPawn.Container.driver;

    public override void AddListeners()
    {
        base.AddListeners();
        // Listens to all the pawn's weapons, so selecting another needs no new subscription.
        // Whichever count changes, RefreshAmmo shows the current weapon's.
        foreach (ArmyWeapon weapon in ArmyPawn.Container.weapons)
            Listen(weapon.curBulletCount, (_, _) => RefreshAmmo());
        if (ArmyPawn.TryGetBehavior(out ArmyPlayerBehavior? player))
            Listen(() => player.OnWeaponSelected += BindL10n, () => player.OnWeaponSelected -= BindL10n);
    }

    /// <summary>
    /// Also the handler for a newly selected weapon, since the name, icon and ammunition all depend
    /// on it.
    /// </summary>
    public override void BindL10n()
    {
        // An id outside the list gives null, which leaves the name empty instead of throwing.
        WeaponInfo? weapon = ArmyPawn.ArmySystem.weaponInfos.ElementAtOrDefault(Driver.CurrentWeaponId);
        view.WeaponName.Text = weapon?.GetDisplayName();
        // The same icon control serves one weapon after another, so it is reset before the next
        // picture is loaded.
        _thumbBinder.Reset(view.WeaponIcon);
        _thumbBinder.Load(view.WeaponIcon, weapon, int.MaxValue);
        RefreshAmmo();
    }

    public override void OnDeactivate()
    {
        _thumbBinder.DisposeAll();
        base.OnDeactivate();
    }

    private void RefreshAmmo()
    {
        view.AmmoCurrent.Text = StringManager.Instance.GetString(Driver.CurrentWeapon.GetClipCurBulletCount());
        // AmmoReserve receives the clip's maximum, so the pair reads as rounds left and capacity.
        view.AmmoReserve.Text = StringManager.Instance.GetString(Driver.CurrentWeapon.GetClipMaxBulletCount());
    }
}
