/*
 * Shows or hides the renderers of a vehicle's modules by kind. InitResources collects the modules
 * and their distinct kinds, BindL10n turns the kinds into dropdown choices, and the player's
 * choice then switches the renderers.
 */
namespace Vantrel.Core;

/// <summary>Filter of the armour view that shows only the modules of one kind.</summary>
public sealed class ArmorModuleFilterXmlComponent : ArmorXmlComponent
{
    private IReadOnlyList<InternalModule> _modules = [];
    private EInternalModuleType[] _moduleTypes = [];

    public void InitResources(BaseInitSystem vehicle)
    {
        _modules = vehicle.ModuleManager?.InternalModules ?? [];
        _moduleTypes = [.. _modules.Select(static module => module.moduleType).Distinct()];
        // Needs _moduleTypes from the line above: kind i becomes choice i + 1, after "All".
        BindL10n();
        view.ModuleTypeDropdown.SetQuietly(0);
    }

    public override void OnActivate() => view.ModuleTypeDropdown.Changed += OnModuleTypeChanged;

    public override void BindL10n() =>
        view.ModuleTypeDropdown.SetChoices([LocalizationManager.Get("All"), .. _moduleTypes.Select(static type => LocalizationManager.Get(type.ToString()))]);

    private void OnModuleTypeChanged(int choice)
    {
        // Choice 0 shows all modules; choice 2 shows those of _moduleTypes[1].
        foreach (InternalModule module in _modules)
            module.Object.Get<MeshRenderer>()?.Enabled = choice <= 0 || module.moduleType == _moduleTypes[choice - 1];
    }
}
