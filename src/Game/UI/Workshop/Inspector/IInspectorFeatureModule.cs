namespace Vantrel.Core.VehicleWorkshop;

/// <summary>A panel that adds rows and drawings to the inspector for some kinds of parts. It is asked for nothing that it does not know.</summary>
public interface IInspectorFeatureModule
{
    /// <summary>Once, after the inspector's own: a later drawer of a type takes the place of an earlier one.</summary>
    void RegisterFieldDrawers(VehicleWorkshopInspectorUIComponent inspector) { }

    /// <summary>Before the rows of a part are drawn; with nothing when no single part is chosen.</summary>
    void RefreshPickedRule(DIYBaseData? part, DIYUserCustomizeBaseProperty? properties) { }

    /// <summary>True if it has drawn the values in place of the inspector.</summary>
    bool TryDrawFields(DIYUserCustomizeBaseProperty properties, string searchText) => false;

    /// <summary>Adds rows below those of the part.</summary>
    void DrawRuleRows(DIYBaseData part, DIYUserCustomizeBaseProperty properties) { }

    /// <summary>It draws other rows while the player searches.</summary>
    bool IsReEmitNeeded(DIYUserCustomizeBaseProperty? properties) => false;

    void OnPropertiesSaved() { }
}
