/*
 * Hands the shared snap panel the bar of this screen's window.
 */
using Avalonia.Controls;

namespace Vantrel.Core.VehicleWorkshop;

public sealed class VehicleWorkshopSnapUIComponent : WorkshopSnapUIComponent
{
    protected override Panel Bar => ((VehicleWorkshopMainWindow_ViewBinding)RootUI.ViewResource).SnapBar;
}
