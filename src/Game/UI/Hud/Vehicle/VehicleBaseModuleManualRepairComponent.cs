/*
 * Supplies the base class's numbered buttons with the repairable modules, and turns a choice into
 * a repair buff, during which the base class parks the buttons.
 */
using Color = Vantrel.Engine.Color;

namespace Vantrel.Core;

/// <summary>Lets the player choose the module to repair with a kit.</summary>
public sealed class VehicleBaseModuleManualRepairComponent : VehicleBaseModulePickComponent
{
    public override ENumericalKeyType KeyType => ENumericalKeyType.Repair;
    protected override bool IsBusy => Vehicle.VehicleBuffContainer?.GetBuff<VehicleModuleManualRepairBuff>() is not null;

    public override void AddListeners()
    {
        base.AddListeners();
        Listen<ToggleManualRepairUIEvent>(OnToggle);
    }

    /// <summary>
    /// Without a module manager there are no choices, on which the base class drops its buttons and
    /// restarts the numbering. Modules listed here must have a Component, for their colour and
    /// position.
    /// </summary>
    protected override IEnumerable<(InternalModule Module, Color State)> GetChoices() =>
        (Vehicle.ModuleManager?.GetRepairable() ?? []).Select(static module => (module, module.Component!.GetModuleColor()));

    protected override void Choose(InternalModule module) => Vehicle.ModuleManager?.AddManualRepairModuleBuff(module);

    private void OnToggle(ToggleManualRepairUIEvent toggle) => SetOpen(toggle.IsShow);
}
