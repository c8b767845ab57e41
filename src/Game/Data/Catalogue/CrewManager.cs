using Vantrel.Core.FPS;

namespace Vantrel.Core;

/// <summary>The commanders of vehicles, and their portraits.</summary>
public sealed class CrewManager : IManager<CrewManager>
{
    private const string BasicPortrait = "-basic.avatar", BattlePortrait = "-in-game.avatar";

    private readonly List<CrewData> _crews = [];
    private readonly List<CrewData> _emptyCrew = [];

    /// <summary>Key: the name of the portrait's bundle.</summary>
    private readonly Dictionary<string, IAssetHandle<Texture>> _portraits = [];

    /// <summary>Adds a crew member. If two have the same GUID, the first stays. A member with a model can also fight on foot.</summary>
    public void AddCrew(CrewData crew)
    {
        if (_crews.Exists(known => known.guid == crew.guid))
            return;

        _crews.Add(crew);
        if (CharacterManager.Instance.TryGetCharacter(crew.vrmCharacterGuid, out _))
            VehicleInfoManager.Instance.TryAddPersistentExtraVehicleInfo(SoliderInfo.CreateFromCrew(crew));
    }

    public void RemoveCrew(CrewData crew)
    {
        if (_crews.Remove(crew) && VehicleInfoManager.Instance.GetVehicleInfoByName(SoliderInfo.CreateFromCrew(crew).vehicleName, checkKey: true) is { } soldier)
            VehicleInfoManager.Instance.RemovePersistentExtraVehicleInfo(soldier);
    }

    /// <summary>All crew members; empty if the player has switched commanders off. Callers must not change the list.</summary>
    public List<CrewData> GetCrews() => IsCommanderDisabled() ? _emptyCrew : _crews;

    public bool TryGetCrew(string crewGuid, [System.Diagnostics.CodeAnalysis.NotNullWhen(true)] out CrewData? crew)
    {
        crew = GetCrews().Find(known => known.guid == crewGuid);
        return crew is not null;
    }

    /// <summary>The member that fights on foot as this soldier, also when commanders are switched off.</summary>
    public CrewData? CrewOf(SoliderInfo soldier) => _crews.Find(known => known.guid == soldier.assetGuid);

    public bool IsCommanderDisabled() => CommonDataManager.Instance.GetMiscSetting().commanderSystem == EToggleOption.closed;

    /// <summary>The portrait for lists, in the skin that the player has chosen. The manager owns it; null if there is none.</summary>
    public Task<Texture?> AsyncLoadBasicAvatar(CrewData crewData) => AsyncLoadBasicAvatar(crewData, ChosenSkin(crewData));

    public Task<Texture?> AsyncLoadBasicAvatar(CrewData crewData, int skinIndex) =>
        AsyncLoadBasicAvatarAssetProp(IsSkin(crewData, skinIndex) ? crewData.skinContents[skinIndex].avatarTex : crewData.avatarTex);

    public Task<Texture?> AsyncLoadBasicAvatarAssetProp(AssetProp assetProp) => LoadPortrait(assetProp.assetGUID + BasicPortrait);

    /// <summary>The portrait for the battle.</summary>
    /// <inheritdoc cref="AsyncLoadBasicAvatar(CrewData)"/>
    public Task<Texture?> AsyncLoadInGameAvatar(CrewData crewData) => AsyncLoadInGameAvatar(crewData, ChosenSkin(crewData));

    public Task<Texture?> AsyncLoadInGameAvatar(CrewData crewData, int skinIndex) =>
        AsyncLoadInGameAvatarAssetProp(IsSkin(crewData, skinIndex) ? crewData.skinContents[skinIndex].inGameAvatarTex : crewData.inGameAvatarTex);

    public Task<Texture?> AsyncLoadInGameAvatarAssetProp(AssetProp assetProp) => LoadPortrait(assetProp.assetGUID + BattlePortrait);

    /// <summary>Releases all portraits.</summary>
    public void Clear()
    {
        foreach (IAssetHandle<Texture> portrait in _portraits.Values)
            portrait.Dispose();
        _portraits.Clear();
    }

    private static int ChosenSkin(CrewData crewData) => AchievementManager.Instance.GetCommanderSkinIndex(crewData.guid);

    private static bool IsSkin(CrewData crewData, int index) => index >= 0 && index < crewData.skinContents.Count;

    private async Task<Texture?> LoadPortrait(string bundleName)
    {
        if (_portraits.TryGetValue(bundleName, out IAssetHandle<Texture>? known))
            return known.Asset;

        if (await SimpleResourceManager.Instance.LoadAsyncWithHandle<Texture>(bundleName, new LoadOptions()) is not { } handle)
            return null;

        // Another caller may have loaded the portrait in the meantime.
        if (!_portraits.TryAdd(bundleName, handle))
            handle.Dispose();
        return _portraits[bundleName].Asset;
    }
}
