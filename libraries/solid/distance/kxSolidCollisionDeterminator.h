#pragma once

#include "solid/distance/kxSolidScene.h"

#include <memory>

namespace cadcam
{

/// Says whether two objects touch.
template <class T>
class kx3dICollisionDeterminator
{
public:
    virtual ~kx3dICollisionDeterminator() = default;

    virtual const kx3dObject<T>& GetFirstObject() const = 0;
    virtual const kx3dObject<T>& GetSecondObject() const = 0;
    /// Moves the object from where its geometry stands, in place of any earlier move.
    virtual void SetFirstTransformation(const kxMatrix<T, 4, 4>& matrix) = 0;
    virtual void SetSecondTransformation(const kxMatrix<T, 4, 4>& matrix) = 0;
    virtual bool IsColliding() = 0;
};

} // namespace cadcam

namespace solid
{

/// For shapes and meshes, which must outlive it. A mesh is a surface: what lies wholly inside doesn't touch it.
class kxSolidCollisionDeterminator : public cadcam::kx3dICollisionDeterminator<double>
{
public:
    kxSolidCollisionDeterminator(const cadcam::kx3dObject<double>& first, const cadcam::kx3dObject<double>& second);

    const cadcam::kx3dObject<double>& GetFirstObject() const override { return m_first; }
    const cadcam::kx3dObject<double>& GetSecondObject() const override { return m_second; }
    void SetFirstTransformation(const Matrix& matrix) override { m_firstSolid->SetTransformation(matrix); }
    void SetSecondTransformation(const Matrix& matrix) override { m_secondSolid->SetTransformation(matrix); }
    bool IsColliding() override { return DT_Test(m_scene.GetSceneHandle(), m_responses.get()) != 0; }

private:
    const cadcam::kx3dObject<double>& m_first;
    const cadcam::kx3dObject<double>& m_second;
    SolidPointer m_firstSolid;
    SolidPointer m_secondSolid;
    kxSolidScene m_scene;
    std::unique_ptr<DT_RespTable, decltype(&DT_DestroyRespTable)> m_responses;
};

void CreateSolidObject(const cadcam::kx3dObject<double>& object, SolidPointer& result);
/// As a determinator moves its objects.
void SetSolidObjectMatrix(const SolidPointer& object, const Matrix& matrix);

} // namespace solid
