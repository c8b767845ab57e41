namespace Vantrel.Core;

/// <summary>Settings of the vehicle workshop. Profiles store these names.</summary>
public static class VehicleDIYSettingKeys
{
    public const string Group = "VEHICLE_DIY";

    public const string SlotScale = "SLOT_SCALE", AxisScale = "AXIS_SCALE", CameraMoveScale = "CAMERA_MOVE_SCALE", DragSensitivity = "DRAG_SENSITIVITY",
        EnableGrid = "ENABLE_GRID", GridAlpha = "GRID_ALPHA", GridOffset = "GRID_OFFSET", EnableHierarchy = "ENABLE_HIERARCHY", SelectionOutline = "SELECTION_OUTLINE",
        ClickForPick = "CLICK_FOR_PICK", AutoSelectPastedObject = "AUTO_SELECT_PASTED_OBJECT", SymmetryWithScale = "SYMMETRY_WITH_SCALE",
        HitBoxTransparency = "HIT_BOX_TRANSPARENCY", SceneVisibility = "SCENE_VISIBILITY", BackgroundMap = "BACKGROUND_MAP";

    /// <summary>Keys of the screen's layout.</summary>
    public const string HierarchyWidth = "HIERARCHY_WIDTH", HierarchyCollapsed = "HIERARCHY_COLLAPSED", InspectorWidth = "INSPECTOR_WIDTH", InspectorCollapsed = "INSPECTOR_COLLAPSED";

    /// <summary>Key of the paths from which the player has chosen models.</summary>
    public const string ModelPaths = "MODEL_PATHS";

    public static T Get<T>(string key, T defaultValue) => CommonDataManager.Instance.GetPropertyValue(Group, key, defaultValue);
}
