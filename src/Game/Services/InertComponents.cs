namespace Vantrel.Core;

// Scenes of packages may list these components. They must load, but have no function in this build.

public sealed class SteamRichPresenceManager : IManager<SteamRichPresenceManager>;

public sealed class CoreSteam : SceneComponent;

public sealed class InvokeLua : SceneComponent;

public sealed class TerrainGradientSampler : SceneComponent;
