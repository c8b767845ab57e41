namespace Vantrel.Core.VehicleWorkshop;

/// <summary>Extension of the inspector with rows and schematics for certain kinds of parts. Must ignore all other parts.</summary>
public interface IInspectorFeatureModule
{
    /// <summary>Called once, after the inspector has registered its own drawers. A later drawer of the same type replaces an earlier one.</summary>
    void RegisterFieldDrawers(VehicleWorkshopInspectorUIComponent inspector) { }

    /// <summary>Called before the rows of a part are drawn; with null unless a single part is selected.</summary>
    void RefreshPickedRule(DIYBaseData? part, DIYUserCustomizeBaseProperty? properties) { }

    /// <summary>Draws the part's fields in place of the inspector. Returns false to leave the fields to the inspector.</summary>
    bool TryDrawFields(DIYUserCustomizeBaseProperty properties, string searchText) => false;

    /// <summary>Adds rows below those of the part.</summary>
    void DrawRuleRows(DIYBaseData part, DIYUserCustomizeBaseProperty properties) { }

    /// <summary>Whether the rows must be rebuilt when the search text changes.</summary>
    bool IsReEmitNeeded(DIYUserCustomizeBaseProperty? properties) => false;

    void OnPropertiesSaved() { }
}
