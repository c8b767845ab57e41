namespace Vantrel.Core;

/// <summary>The colour channels of a pattern; D is the ground between the spots.</summary>
public enum eCamoChannel { R = 0, G = 1, B = 2, D = 3 }

/// <summary>A camouflage pattern.</summary>
[StoredName("CamouflageData")]
public sealed partial class CamouflageData : RecordAsset
{
    public TexType texType;
    public MapData.Season season;
    public Color r = new(0.19f, 0.2f, 0.13f);
    public Color g = new(0.75f, 0.64f, 0.31f);
    public Color b = new(0.34f, 0.23f, 0.1f);
    public Color d = new(0.41f, 0.41f, 0.21f);
    public Vector2 uvScale = new(6, 6);
    public Texture? mask;
    public Texture? camoThumbnail;

    /// <summary>Whether the texture is a mask for the colours of the pattern, or a picture with its own colours.</summary>
    public enum TexType { Mask = 0, RGBTex = 1 }
}

/// <summary>The paint of a vehicle.</summary>
[LuaApi(IsCopied = true)]
public sealed class VehicleCamoData
{
    /// <summary>No pattern.</summary>
    public const string Undefined = "undefined";

    public string vehicleName = "";
    public string springCamo = Undefined;
    public string summerCamo = Undefined;
    public string winterCamo = Undefined;
    public float springDirtRange;
    public float summerDirtRange;
    public float winterDirtRange;
    public float springCamoIntensity = 0.5f;
    public float summerCamoIntensity = 0.5f;
    public float winterCamoIntensity = 0.5f;
    public string maskTexGuid = "";
    public List<VehicleCamoMaskColor> camoMaskColors = [];

    // Seasons other than summer and winter use the paint of spring.
    public ref string PatternIn(MapData.Season season) => ref Of(season, ref springCamo, ref summerCamo, ref winterCamo);
    public ref float DirtIn(MapData.Season season) => ref Of(season, ref springDirtRange, ref summerDirtRange, ref winterDirtRange);
    public ref float IntensityIn(MapData.Season season) => ref Of(season, ref springCamoIntensity, ref summerCamoIntensity, ref winterCamoIntensity);

    /// <summary>Copies all paint of another vehicle. Later changes to one vehicle do not affect the other.</summary>
    public void CopyFrom(VehicleCamoData other)
    {
        foreach (MapData.Season season in (ReadOnlySpan<MapData.Season>)[MapData.Season.Spring, MapData.Season.Summer, MapData.Season.Winter])
            (PatternIn(season), DirtIn(season), IntensityIn(season)) = (other.PatternIn(season), other.DirtIn(season), other.IntensityIn(season));
        maskTexGuid = other.maskTexGuid;
        camoMaskColors = other.camoMaskColors.ConvertAll(static own => new VehicleCamoMaskColor { camoChannel = own.camoChannel, camoColor = own.camoColor, camoSeason = own.camoSeason });
    }

    private static ref T Of<T>(MapData.Season season, ref T spring, ref T summer, ref T winter) =>
        ref season == MapData.Season.Summer ? ref summer : ref season == MapData.Season.Winter ? ref winter : ref spring;
}

/// <summary>A colour that replaces the pattern's own.</summary>
public sealed class VehicleCamoMaskColor
{
    public eCamoChannel camoChannel;
    public Color camoColor;
    public MapData.Season camoSeason;
}

/// <summary>A mask texture: its alpha is the opacity of the pattern, 0 where it has worn off.</summary>
[StoredName("MaskTexture")]
public sealed class MaskTexture : RecordAsset
{
    public LocalizedName maskDisplayName = new();
    public Texture? maskTexture;
    public string guid = "";
}
