/*
 * Fills two lookup tables supplied by the caller, one from document screen ids and one from canvas
 * screen ids to the controller type of each screen. Dictionary.Add throws on a key that is already
 * present, so an id registered here must not be added to the same table elsewhere.
 */
namespace Vantrel.Core;

public static partial class ScreenTables
{
    /// <summary>Registers further screens of the garage.</summary>
    private static void AddGarageScreens(Dictionary<UDocUIEnum, Type> documents, Dictionary<UIEnum, Type> canvases)
    {
        documents.Add(UDocUIEnum.TECH_TREE_PANEL, typeof(TechTreeXmlCtrl));
        documents.Add(UDocUIEnum.EQUIPMENT_PANEL, typeof(EquipmentXmlCtrl));
        documents.Add(UDocUIEnum.CREW_PANEL, typeof(CrewXmlCtrl));
        documents.Add(UDocUIEnum.AVATAR_PANEL, typeof(AvatarXmlCtrl));
        documents.Add(UDocUIEnum.ARMY_WEAPON_PANEL, typeof(ArmyWeaponXmlCtrl));
        documents.Add(UDocUIEnum.ARMY_WEAPON_SLOT_PANEL, typeof(ArmyWeaponSlotPanelCtrl));
        documents.Add(UDocUIEnum.MOD_HUB, typeof(ModHubXmlCtrl));
        documents.Add(UDocUIEnum.MOD_INSTALLED_PANEL, typeof(ModInstalledXmlCtrl));
        canvases.Add(UIEnum.CHARACTER_SHOW_CASE_UI, typeof(CharacterShowcaseUICtrl));
        canvases.Add(UIEnum.GARAGE_CONFIG_UI, typeof(GarageConfigUICtrl));
    }
}
