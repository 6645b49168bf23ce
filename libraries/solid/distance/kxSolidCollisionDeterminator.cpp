/*
 * Turns two objects into solids, puts both in one scene and registers a single response for the
 * pair, so that IsColliding only has to run the test. Moves made through the determinator reach
 * the same solids that were put in the scene, and so count in the next test.
 */
#include "solid/distance/kxSolidCollisionDeterminator.h"

#include "solid/distance/kxSolidObjectCreator.h"

namespace solid
{

namespace
{

std::int32_t StopAtFirstContact(void*, void*, void*, const DT_CollisionRecord*)
{
    // One contact settles the question, so neither the objects nor the contact data are looked at.
    return 1;
}

} // namespace

kxSolidCollisionDeterminator::kxSolidCollisionDeterminator(const cadcam::kx3dObject<double>& first,
                                                           const cadcam::kx3dObject<double>& second)
    : m_first(first), m_second(second), m_responses(DT_CreateRespTable(), DT_DestroyRespTable)
{
    if (!m_responses)
        throw std::bad_alloc();
    const auto enter = [this](const cadcam::kx3dObject<double>& object, SolidPointer& solid)
    {
        CreateSolidObject(object, solid);
        m_scene.AddObject(solid);
        // A class for each object lets the pair response name exactly first against second.
        const std::uint32_t responseClass = DT_GenResponseClass(m_responses.get());
        DT_SetResponseClass(m_responses.get(), solid->GetObjectHandle(), responseClass);
        return responseClass;
    };
    const std::uint32_t firstClass = enter(first, m_firstSolid);
    const std::uint32_t secondClass = enter(second, m_secondSolid);
    DT_AddPairResponse(m_responses.get(), firstClass, secondClass, StopAtFirstContact, DT_RESPONSE_SIMPLE, this);
}

void CreateSolidObject(const cadcam::kx3dObject<double>& object, SolidPointer& result)
{
    result = kxSolidObjectCreator(object).GetSolidObject();
}

void SetSolidObjectMatrix(const SolidPointer& object, const Matrix& matrix)
{
    object->SetTransformation(matrix);
}

} // namespace solid
