using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Cause of the loss, the damaged modules, and the legend of the killcam's colours.</summary>
public sealed class DeathReplayDamageXmlComponent : DeathReplayXmlComponent
{
    /// <summary>Maximum number of listed modules, worst first. An explosion may damage half of all modules.</summary>
    private const int MaxRows = 8;

    public override void OnActivate() => ShotLegend.Paint(view.TNTExplosionLabel, view.KineticFragmentLabel, view.MetalJetLabel, view.OverpressureLabel);

    public void SetDamage(BaseInitSystem? victim, ModuleKnockdownType verdict, IEnumerable<InternalModule> modules)
    {
        view.VerdictLabel.Text = verdict switch
        {
            _ when victim is FPS.ArmyInitSystem => LocalizationManager.Get("ArmyKilledInAction"),
            _ when victim is VehicleInitSystem { basePawn.Death: EDeadActionType.Drown } => LocalizationManager.Get("DamageSunk"),
            ModuleKnockdownType.crew_number => LocalizationManager.Get("DamageCrewKnockDown"),
            ModuleKnockdownType.ammo_shell => LocalizationManager.Get("DamageShellExploded"),
            ModuleKnockdownType.fire_burned => LocalizationManager.Get("DamageBurnedOut"),
            _ => LocalizationManager.Get("DamageVehicleDestroyed")
        };

        // List each name once, as a vehicle has several racks and tanks of the same name.
        foreach (InternalModule module in modules.OrderByDescending(StateOf).DistinctBy(static module => module.GetModuleName()).Take(MaxRows))
        {
            Control row = RootUI.GetTemplate("tpl-damaged-module")!.CloneInto(view.DamagedModuleList);
            Icon icon = row.Part<Icon>("module-icon");
            icon.Sprite = UiSprite.Of(module.GetModuleIcon());
            icon.Tint = HudColors.Brush(InternalModule.GetModuleStateColor(StateOf(module)));
            row.Part<TextBlock>("module-name").Text = module.GetDisplayName();
        }
    }

    private static InternalModuleState StateOf(InternalModule module) => module.Component?.GetModuleState() ?? InternalModuleState.Good;
}
