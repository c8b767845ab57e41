namespace Vantrel.Core.Data;

/// <summary>Original size of a wheel's model.</summary>
public sealed class DIYProceduralWheelConfigComponent : SceneComponent
{
    public float WheelWidth = 1;
    public float WheelRadius = 1;
}

/// <summary>References of a swing arm's model.</summary>
public sealed class DIYProceduralRoadWheelMountComponent : SceneComponent
{
    public Transform? armTransform;

    /// <summary>Position of the model in the mount.</summary>
    public Vector3 localOffset;
}

/// <summary>All wheels at one end of an axle.</summary>
public sealed class DIYProceduralWheelComponent : SceneComponent
{
    /// <summary>Maximum number of wheels, whatever the design contains.</summary>
    private const int MaxWheelsPerAxle = 8;

    [Stored] private SceneObject? _wheel;
    private ObjectPoolComponent? _wheels;
    private int _perAxle = 1, _index;
    private float _spacing, _width, _radius, _offset;
    private bool _isInterleaved, _isOddInterleaved;

    public void Init(SceneObject wheelModel) => _wheel = wheelModel;

    /// <param name="perAxle">Number of wheels side by side.</param>
    /// <param name="spacing">Gap between two wheels.</param>
    /// <param name="width">Width of one wheel.</param>
    /// <param name="radius">Radius of one wheel.</param>
    /// <param name="offset">Outward offset of the innermost wheel.</param>
    public void InitialParameters(int perAxle, float spacing, float width, float radius, float offset)
    {
        (_perAxle, _spacing, _width, _radius, _offset, _index) = (perAxle, spacing, width, radius, offset, 0);
        Rebuild();
    }

    /// <summary>Configures interleaved wheels, of which those on every other axle stand further out.</summary>
    public void InitInterleaved(int wheelIndex, bool interleaved, bool oddWheelInterleave)
    {
        (_index, _isInterleaved, _isOddInterleaved) = (wheelIndex, interleaved, oddWheelInterleave);
        Rebuild();
    }

    private void Rebuild()
    {
        if (_wheel is null)
            return;

        _wheels ??= new ObjectPoolComponent(_wheel);
        _wheels.Clear();
        DIYProceduralWheelConfigComponent? made = _wheel.Get<DIYProceduralWheelConfigComponent>();
        float diameter = _radius / (made?.WheelRadius ?? 1), thickness = _width / (made?.WheelWidth ?? 1);
        float first = _offset + (_isInterleaved && _index % 2 == 1 == _isOddInterleaved ? _width : 0);
        for (int i = 0; i < Math.Min(_perAxle, MaxWheelsPerAxle); i++)
        {
            Transform wheel = _wheels.Get().Transform;
            wheel.LocalPosition = new Vector3(first + (_width + _spacing) * i, 0, 0);
            wheel.LocalScale = new Vector3(thickness, diameter, diameter);
        }
    }
}
