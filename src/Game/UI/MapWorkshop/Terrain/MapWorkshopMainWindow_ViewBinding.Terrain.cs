using Avalonia.Controls;

namespace Vantrel.Core;

// What the ground is shaped with, and where bots can drive on it.
public sealed partial class MapWorkshopMainWindow_ViewBinding
{
    public Control TerrainBrushPanel = null!;
    public Panel TerrainBrushContainer = null!, TerrainBrushTextures = null!;
    public Toggle NavMeshToggle = null!;
}
