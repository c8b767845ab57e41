namespace Vantrel.Core.Data;

/// <summary>Values of an item, which has only the values that all parts have.</summary>
public sealed class DIYUserCustomizeItemProperty : DIYUserCustomizeBaseProperty
{
    public DisplayTitleLabelProperty ItemTitleLabel = new("ItemLabel", true);

    public override List<string> GetEditableFields(bool isAllFields) => [.. base.GetEditableFields(isAllFields), nameof(ItemTitleLabel)];
}

/// <summary>Values of a part that rotates by itself, such as the dish of a radar.</summary>
public sealed class DIYUserCustomizeRotatorProperty : DIYUserCustomizeBaseProperty
{
    public DisplayTitleLabelProperty RotatorTitleLabel = new("RotatorLabel", true);
    public FloatToggleableProperty rotateSpeed = new(15);

    public override List<string> GetEditableFields(bool isAllFields) => [.. base.GetEditableFields(isAllFields), nameof(RotatorTitleLabel), nameof(rotateSpeed)];
}
