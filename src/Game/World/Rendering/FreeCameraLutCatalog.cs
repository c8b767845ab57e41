namespace Vantrel.Core;

/// <summary>Catalogue of colour gradings: the filters of the photo camera, and the look of the common edition.</summary>
[StoredName("FreeCameraLutCatalog")]
public sealed class FreeCameraLutCatalog : RecordAsset
{
    public const string BundleName = "freecamlutcatalog.asset";

    public List<Entry> luts = [];
    public Texture? baseLut;

    public sealed class Entry
    {
        /// <summary>The localisation key of the filter's name.</summary>
        public string display = "";
        public Texture? texture;
    }
}
