namespace Vantrel.Core.AssetSystem;

public sealed class CrewVoiceCacheDto
{
    public LocalizedName voiceName = new();
    public NationType nationType;
    public string guid = "";
}

/// <summary>Caches the name, nation and guid of a crew's voices, which is all that lists need.</summary>
public sealed class CrewVoiceCacheCodec : MetadataJsonCacheCodec<BaseCrewVoiceData, CrewVoiceCacheDto>
{
    public override int Version => 1;

    public override bool CanCache(BaseCrewVoiceData asset) => asset.GetType() == typeof(CrewSndxVoiceData);

    protected override CrewVoiceCacheDto BuildDto(BaseCrewVoiceData asset) => new() { voiceName = asset.voiceName, nationType = asset.nationType, guid = asset.GetGuid() };

    // Voices without a guid are identified by their name.
    protected override BaseCrewVoiceData ApplyDto(CrewVoiceCacheDto dto) => new CrewSndxVoiceData { Name = dto.guid, voiceName = dto.voiceName, nationType = dto.nationType };
}
