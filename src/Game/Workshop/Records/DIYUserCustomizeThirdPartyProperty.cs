namespace Vantrel.Core.Data;

/// <summary>Values of a part whose model the player has imported from a file.</summary>
public sealed class DIYUserCustomizeThirdPartyProperty : DIYUserCustomizeBaseProperty
{
    public DisplayTitleLabelProperty thirdParty = new("ThirdPartyLabel", true);
    public HelpBoxProperty help = HelpBoxProperty.ForManual("ThirdPartyHelp", "/manual/workshop/5d500c46cd72aa96.html");
    public StringProperty modelPath = new();

    /// <summary>Whether the workshop may read the file again when it has changed.</summary>
    public ToggleProperty liveLink = new(true);

    public override List<string> GetEditableFields(bool isAllFields)
    {
        List<string> fields = [.. base.GetEditableFields(isAllFields), nameof(thirdParty), nameof(help), nameof(modelPath)];
        if (isAllFields || !GameDataManager.isMobile)
            fields.Add(nameof(liveLink));
        return fields;
    }
}
