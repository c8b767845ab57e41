namespace Vantrel.Core;

// Scenes of packages may list these. They have to load, and there is nothing for them to do in this build.

public sealed class SteamRichPresenceManager : IManager<SteamRichPresenceManager>;

public sealed class CoreSteam : SceneComponent;

public sealed class InvokeLua : SceneComponent;

public sealed class TerrainGradientSampler : SceneComponent;
