/*
 * Supplies the main window's snap bar to the inherited snapping component.
 */
using Avalonia.Controls;

namespace Vantrel.Core.MapWorkshop;

public sealed class MapWorkshopGridSnapUIComponent : WorkshopSnapUIComponent
{
    protected override Panel Bar => ((MapWorkshopMainWindow_ViewBinding)RootUI.ViewResource).SnapBar;
}
