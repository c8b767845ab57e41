namespace Vantrel.Core.Data;

/// <summary>An item has only what every part has.</summary>
public sealed class DIYUserCustomizeItemProperty : DIYUserCustomizeBaseProperty
{
    public DisplayTitleLabelProperty ItemTitleLabel = new("ItemLabel", true);

    public override List<string> GetEditableFields(bool isAllFields) => [.. base.GetEditableFields(isAllFields), nameof(ItemTitleLabel)];
}

/// <summary>Something that turns by itself, as the dish of a radar.</summary>
public sealed class DIYUserCustomizeRotatorProperty : DIYUserCustomizeBaseProperty
{
    public DisplayTitleLabelProperty RotatorTitleLabel = new("RotatorLabel", true);
    public FloatToggleableProperty rotateSpeed = new(15);

    public override List<string> GetEditableFields(bool isAllFields) => [.. base.GetEditableFields(isAllFields), nameof(RotatorTitleLabel), nameof(rotateSpeed)];
}
