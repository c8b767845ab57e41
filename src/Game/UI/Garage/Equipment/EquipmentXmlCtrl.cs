/*
 * Opens the equipment panel for one unit, which Open leaves in a static field; activation adds the
 * child component, and deactivation clears the field.
 */
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Equipment panel for the vehicle in the garage.</summary>
public sealed class EquipmentXmlCtrl : UIGameComponent
{
    public static BaseInitSystem? vehicle;

    public static void Open(BaseInitSystem unit)
    {
        // Set before the panel is requested, since that call carries only the screen's identifier
        // and not the unit.
        vehicle = unit;
        UDocUIManager.Instance.ShowGameComponentUI(UDocUIEnum.EQUIPMENT_PANEL);
    }

    public override string GetLoadPath() => "equipment_ui.udoc";
    public override int GetUIOrder() => 2;
    public override Type GetViewType() => typeof(EquipmentPanel_ViewBinding);

    public override void OnActivate() => AddChild<EquipmentXmlComponent>();

    public override void OnDeactivate()
    {
        // The static field outlives the panel, so without this it would keep the unit reachable
        // after closing.
        vehicle = null;
        base.OnDeactivate();
    }
}

public sealed class EquipmentPanel_ViewBinding : UdocUIViewResource
{
    public TextBlock TitleLabel = null!;
    public TextBlock CountLabel = null!;
    public Panel Slots = null!;
    public Panel CardContainer = null!;
    public Button CloseButton = null!;
    public Button SyncButton = null!;
}
