/*
 * Holds the controls of the map settings for MapWorkshopSceneSettingsUIComponent, whose OnActivate
 * needs them assigned.
 */
using Avalonia.Controls;

namespace Vantrel.Core;

// The settings of the whole map.
public sealed partial class MapWorkshopMainWindow_ViewBinding
{
    public Control SceneSettingsDialog = null!;
    public Button SceneSettingsCloseButton = null!, SceneCamSetCurrentButton = null!, SceneSettingsCancelButton = null!, SceneSettingsApplyButton = null!;
    /// <summary>
    /// The chosen index is cast to the season, so the order of the choices matters.
    /// </summary>
    public Dropdown SceneSeasonDropdown = null!;
    public Toggle SceneOceanToggle = null!, SceneVehicleGround = null!, SceneVehicleShip = null!, SceneVehicleAero = null!;
    public FloatField SceneOceanHeight = null!, SceneCamPosX = null!, SceneCamPosY = null!, SceneCamPosZ = null!, SceneCamRotX = null!, SceneCamRotY = null!, SceneCamRotZ = null!;
}
