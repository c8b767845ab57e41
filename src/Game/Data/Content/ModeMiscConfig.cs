using Vantrel.Core;

namespace Vantrel.Data;

/// <summary>The card of a game mode on the selection screen.</summary>
[StoredName("Vantrel.Data.ModeMiscConfig")]
[LuaApi]
public sealed class ModeMiscConfig : SerializedGameConfig
{
    /// <summary>For those who write records; players see the title.</summary>
    public string modeMiscName = "";
    public LocalizedName title = new();
    public LocalizedName shortDescription = new();
    public LocalizedName description = new();

    public SerializedReferAsset modeVerticalSprite = new();
    public SerializedReferAsset modeHorizonSprite = new();

    /// <summary>The card with the lowest number comes first.</summary>
    public int priority;

    /// <summary>Whether the mode is a script, which <see cref="luaModeName"/> names.</summary>
    public bool isLuaMode;
    public string luaModeName = "";

    /// <summary>Whether only the regulated edition shows the card.</summary>
    public bool isNonOversea;

    /// <summary>Whether only the usual edition shows the card.</summary>
    public bool isOversea;

    public override EConfigType GetConfigType() => EConfigType.ModeMisc;
    public override string GetSaveFolder() => "ModeMisc";
    public override string[] GetBundleGuids() => [modeVerticalSprite.GetAssetGuid(), modeHorizonSprite.GetAssetGuid()];
    public override string GetName() => modeMiscName;
}
