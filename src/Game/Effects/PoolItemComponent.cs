namespace Vantrel.Core;

/// <summary>
/// Component of every pooled effect. It makes a used effect look new each time it is shown, keeps it within the player's quality
/// settings, and can change its look for the replay of a hit.
/// </summary>
public sealed class PoolItemComponent : SceneComponent
{
    /// <summary>Incremented when the meaning of the lists below changes.</summary>
    public const int PreInitDefinedVersion = 2;

    /// <summary>The layers that particles collide with. Other layers would cost too much.</summary>
    private static readonly LayerMask CollisionLayers = LayerMask.Of(SceneLayers.DefaultLayer, SceneLayers.TerrainLayer, SceneLayers.BuildingLayer);

    // The effect's parts. They are collected from the scene tree if these lists are missing or out of date.
    public List<ParticleSystem> particleSystems = [];
    public List<SndxPlayComponent> sndxPlayComponents = [];
    public List<TrailRenderer> trailRenderers = [];
    public List<SceneObject> sceneNodes = [];
    public int preInitVersion;

    /// <summary>The shell's body, which is hidden in the replay of its hit.</summary>
    public List<SceneObject> weaponProjectiles = [];

    /// <summary>Whether the effect keeps all its particles, whatever the quality settings are.</summary>
    public bool ignoreParticleQualityClamp;

    private readonly List<(SceneObject Body, bool IsActive)> _weaponProjectileActiveMap = [];
    private readonly List<(SndxPlayComponent Sound, bool IsEnabled)> _sndxActiveMap = [];
    private readonly List<(SceneObject Node, int Layer)> _layerMap = [];
    private readonly List<MaterialSet> _materialSets = [];
    private bool[] _collisionEnableMap = [];
    private int[]? _defaultParticleMaxCounts;
    private bool _isGraphicDirty = true;
    private bool _isRevertToDefault;
    private int _levelOption;

    public bool IsPreInitUpToDate => preInitVersion == PreInitDefinedVersion;

    /// <summary>Collects the effect's parts from the scene tree.</summary>
    public void PreInit()
    {
        particleSystems.Clear();
        sndxPlayComponents.Clear();
        trailRenderers.Clear();
        sceneNodes.Clear();
        Object.Collect(particleSystems, inactive: true);
        Object.Collect(sndxPlayComponents, inactive: true);
        Object.Collect(trailRenderers, inactive: true);
        AddNodes(Transform);
        preInitVersion = PreInitDefinedVersion;
    }

    /// <summary>Stores the effect's original values. The pool calls it once.</summary>
    public void Init()
    {
        if (!IsPreInitUpToDate)
            PreInit();

        foreach (SceneObject body in weaponProjectiles)
            _weaponProjectileActiveMap.Add((body, body.Active));
        foreach (SndxPlayComponent sound in sndxPlayComponents)
            _sndxActiveMap.Add((sound, sound.Enabled));
        foreach (SceneObject node in sceneNodes)
            _layerMap.Add((node, node.Layer));

        _collisionEnableMap = [.. particleSystems.Select(static system => system.Collision is { IsOn: true })];
        foreach (ParticleSystem system in particleSystems)
        {
            if (system.Collision is { IsOn: true } collision)
                collision.Layers = CollisionLayers.Bits;
        }
    }

    /// <summary>Starts the effect anew, within the player's quality settings. Called when it has been placed and activated.</summary>
    public void OnCreate()
    {
        CheckQuality();
        foreach (ParticleSystem system in particleSystems)
        {
            system.Simulate(0, withBelow: false, restart: true);
            system.Play(withBelow: false);
        }

        foreach (TrailRenderer trail in trailRenderers)
            trail.Clear();
    }

    /// <summary>Removes the particles, and the look for replays. Called when the effect returns to its pool.</summary>
    public void OnRecycle()
    {
        if (_isRevertToDefault)
            LeaveReplay();
        ClearParticles();
    }

    public void ClearParticles()
    {
        foreach (ParticleSystem system in particleSystems)
            system.Clear(withBelow: false);
    }

    /// <summary>Shows the effect in the view of a replayed hit, silently and without the shell itself.</summary>
    public void SetToBulletReplayMode()
    {
        foreach (SceneObject node in sceneNodes)
            node.Layer = SceneLayers.InternalReplay;
        foreach (SceneObject body in weaponProjectiles)
            body.Active = false;
        foreach (SndxPlayComponent sound in sndxPlayComponents)
            sound.Enabled = false;

        if (_materialSets.Count == 0)
            BuildMaterialSets();
        foreach (MaterialSet set in _materialSets)
            MaterialSlots.Set(set.Renderer, set.Replay);
        _isRevertToDefault = true;
    }

    private void AddNodes(Transform node)
    {
        sceneNodes.Add(node.Object);
        foreach (Transform child in node.Children)
            AddNodes(child);
    }

    private void CheckQuality()
    {
        BaseGraphicSetting settings = CommonDataManager.Instance.GetBaseGraphic();
        int level = (int)settings.vfxQuality | 8 << (int)settings.vfxCollisionQuality;
        if (!_isGraphicDirty && level == _levelOption)
            return;

        _levelOption = level;
        _isGraphicDirty = false;
        _defaultParticleMaxCounts ??= [.. particleSystems.Select(static system => system.MaxParticles)];
        int most = settings.vfxQuality switch { ELevelOption.low => 2, ELevelOption.middle => 5, _ => 1000 };
        for (int i = 0; i < particleSystems.Count; i++)
        {
            ParticleSystem system = particleSystems[i];
            if (!ignoreParticleQualityClamp)
                system.MaxParticles = Math.Min(_defaultParticleMaxCounts[i], most);
            if (!_collisionEnableMap[i] || system.Collision is not { } collision)
                continue;

            collision.IsOn = settings.vfxQuality == ELevelOption.high;
            collision.Quality = settings.vfxCollisionQuality switch
            {
                ELevelOption.high => ParticleCollisionQuality.High,
                ELevelOption.middle => ParticleCollisionQuality.Medium,
                _ => ParticleCollisionQuality.Low
            };
        }
    }

    private void LeaveReplay()
    {
        foreach ((SceneObject body, bool isActive) in _weaponProjectileActiveMap)
            body.Active = isActive;
        foreach ((SndxPlayComponent sound, bool isEnabled) in _sndxActiveMap)
            sound.Enabled = isEnabled;
        foreach ((SceneObject node, int layer) in _layerMap)
            node.Layer = layer;
        foreach (MaterialSet set in _materialSets)
            MaterialSlots.Set(set.Renderer, set.Usual);
        _isRevertToDefault = false;
    }

    private void BuildMaterialSets()
    {
        foreach (SceneComponent component in Object.Collect<SceneComponent>(inactive: true))
        {
            Material[] usual = MaterialSlots.Of(component);
            if (usual.Length > 0)
                _materialSets.Add(new MaterialSet(component, usual, Array.ConvertAll(usual, DamageReplayAssetManager.Instance.GetProjectileViewVariant)));
        }
    }

    /// <summary>The materials of one renderer of the effect: the usual ones, and those for the replay of a hit.</summary>
    private sealed record MaterialSet(SceneComponent Renderer, Material[] Usual, Material[] Replay);
}
