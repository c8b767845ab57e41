/*
 * Holds the controls of the inspector as public fields, through which the inspector component sets
 * texts, reads numbers and attaches handlers. They have to be assigned before that component is
 * activated, because its OnActivate already uses them.
 */
using Avalonia.Controls;

namespace Vantrel.Core;

public sealed partial class MapWorkshopMainWindow_ViewBinding
{
    public Control InspectorEmpty = null!, MultiSelectHint = null!;
    public ScrollViewer InspectorContent = null!;
    public TextBlock InspectorEmptyLabel = null!, MultiSelectHintLabel = null!, ObjectNameLabel = null!, ObjectTypeLabel = null!;

    public Control FolderSection = null!;
    public TextBlock FolderFieldLabel = null!;
    public Dropdown FolderDropdown = null!;

    public TextBlock TransformSectionLabel = null!, TransformPositionLabel = null!, TransformRotationLabel = null!, TransformScaleLabel = null!;
    /// <summary>
    /// The inspector groups these in threes by X, Y, Z, an order that must match the components of
    /// a vector.
    /// </summary>
    public FloatField PosXField = null!, PosYField = null!, PosZField = null!, RotXField = null!, RotYField = null!, RotZField = null!, ScaleXField = null!, ScaleYField = null!, ScaleZField = null!;
    public Button ResetPositionButton = null!, ResetRotationButton = null!, ResetScaleButton = null!;

    public Control PropertiesSection = null!, MethodContainer = null!;
    public TextBlock PropertiesTitle = null!, MethodTitle = null!;
    public Panel PropertyContainer = null!, MethodContent = null!;
}
