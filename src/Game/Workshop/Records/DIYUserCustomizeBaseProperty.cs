using System.Reflection;

namespace Vantrel.Core.Data;

/// <summary>
/// The player's changes to one placed part: its values, and those of its plates and modules. Most types of
/// part have their own record. Field names are stored in files and are the text keys of their labels.
/// </summary>
public class DIYUserCustomizeBaseProperty
{
    public DisplayTitleLabelProperty BasicTitleLabel = new("BasicLabel", true);

    /// <summary>The player's name for the part; empty for the part's own name.</summary>
    public StringProperty name = new();
    public IntToggleableProperty HP = new(300);

    /// <summary>Whether the vehicle has the part's internal modules.</summary>
    public ToggleProperty isInternalModuleEnabled = new(true);

    /// <summary>Whether the vehicle has the part's armour plates.</summary>
    public ToggleProperty isHitBoxEnabled = new(true);

    /// <summary>The player's changes, in the order of the plates or modules in the model. The array may be shorter.</summary>
    public HitBoxProperty[] hitBoxProperties = [];

    /// <inheritdoc cref="hitBoxProperties"/>
    public InternalModuleProperty[] internalModuleProperties = [];

    /// <summary>Whether most values apply even if their switches are off.</summary>
    public virtual bool IgnoresToggles => false;

    /// <summary>The fields that the inspector shows, in the order of its rows.</summary>
    /// <param name="isAllFields">Includes most fields that other choices would hide.</param>
    public virtual List<string> GetEditableFields(bool isAllFields) =>
        [nameof(BasicTitleLabel), nameof(name), nameof(HP), nameof(isInternalModuleEnabled), nameof(isHitBoxEnabled)];

    public virtual object? GetField(string fieldName) => GetType().GetField(fieldName, BindingFlags.Instance | BindingFlags.Public)?.GetValue(this);

    /// <summary>Sets what files do not store: ranges, and which values show or hide others.</summary>
    public virtual void SetPropertyInfos()
    {
    }

    /// <summary>Copies the inspector's separate values into the record. Called before the inspector stores the record.</summary>
    public virtual void PostCheckProperties(VehicleDIYInspectorProperty inspectorProperty, out bool forceRefreshProperties)
    {
        PostCheckCrewType(inspectorProperty);
        forceRefreshProperties = false;
    }

    public void PostCheckCrewType(VehicleDIYInspectorProperty inspectorProperty)
    {
        foreach ((int index, VehicleDIYCrewProperty roles) in inspectorProperty.crewProperties)
        {
            if (index < 0 || index >= internalModuleProperties.Length)
                continue;

            InternalModuleProperty module = internalModuleProperties[index];
            module.overrideCrewTypes.Clear();
            if (module.isOverrideCrewTypes is { isEnabled: true })
                module.overrideCrewTypes.AddRange(roles.GetTypes());
        }
    }
}
