using System.Diagnostics.CodeAnalysis;

namespace Vantrel.Core;

/// <summary>Knows every decal that packages bring, by its name. Of two with one name the first stays.</summary>
public sealed class VehicleDecalDataManager : IManager<VehicleDecalDataManager>
{
    private readonly Dictionary<string, DecalTextureInfo> _texInfoMap = [];

    public void AddDecal(VehicleDecalData data)
    {
        foreach (DecalTextureInfo decal in data.texList.Where(static decal => decal.name.Length > 0))
            _texInfoMap.TryAdd(decal.name, decal);
    }

    public bool TryGetTextureInfo(string decalName, [NotNullWhen(true)] out DecalTextureInfo? texInfo) => _texInfoMap.TryGetValue(decalName, out texInfo);

    /// <summary>Null if there is no such decal, or its picture cannot be loaded.</summary>
    public Task<Texture?> AsyncGetDecalTexture(string decalName) =>
        TryGetTextureInfo(decalName, out DecalTextureInfo? decal) ? decal.AsyncLoadTexture() : Task.FromResult<Texture?>(null);
}
