using Avalonia.Controls;

namespace Vantrel.Core;

// Terrain brush, and display of the navigation mesh.
public sealed partial class MapWorkshopMainWindow_ViewBinding
{
    public Control TerrainBrushPanel = null!;
    public Panel TerrainBrushContainer = null!, TerrainBrushTextures = null!;
    public Toggle NavMeshToggle = null!;
}
