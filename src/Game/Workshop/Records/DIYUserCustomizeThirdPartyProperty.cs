namespace Vantrel.Core.Data;

/// <summary>A model that the player brings along as a file.</summary>
public sealed class DIYUserCustomizeThirdPartyProperty : DIYUserCustomizeBaseProperty
{
    public DisplayTitleLabelProperty thirdParty = new("ThirdPartyLabel", true);
    public HelpBoxProperty help = HelpBoxProperty.ForManual("ThirdPartyHelp", "/manual/workshop/5d500c46cd72aa96.html");
    public StringProperty modelPath = new();

    /// <summary>The editor reads the file again whenever it changes.</summary>
    public ToggleProperty liveLink = new(true);

    public override List<string> GetEditableFields(bool isAllFields)
    {
        List<string> fields = [.. base.GetEditableFields(isAllFields), nameof(thirdParty), nameof(help), nameof(modelPath)];
        if (isAllFields || !GameDataManager.isMobile)
            fields.Add(nameof(liveLink));
        return fields;
    }
}
